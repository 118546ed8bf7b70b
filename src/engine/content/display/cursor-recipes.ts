// Each piece fills the cursor box, which may be 8 to 128 px: lengths are percentages, and the tip lies at 2,2 px.
const FILLS_BOX = 'position:absolute;left:2px;top:2px;width:calc(100% - 2px);height:calc(100% - 2px);'

const OUTER_ARROW = 'clip-path:polygon(0 0,88% 50%,50% 60%,30% 96%);'
const INNER_ARROW = 'clip-path:polygon(10% 14%,68% 47%,44% 53%,31% 77%);'

// The outline is the piece's background and the light tones a layer inside it, since a clip would cut a border off.
export const PIXEL_POINTER_CURSOR_CSS = `.wistral-pixel-pointer__body{${FILLS_BOX}background:#1d1b26;clip-path:polygon(0 0,16% 0,16% 8%,24% 8%,24% 16%,32% 16%,32% 24%,40% 24%,40% 32%,48% 32%,48% 40%,56% 40%,56% 48%,64% 48%,64% 68%,48% 68%,48% 76%,56% 76%,56% 96%,32% 96%,32% 84%,24% 84%,24% 76%,16% 76%,16% 84%,0 84%);}
.wistral-pixel-pointer__body::before{content:"";position:absolute;inset:0;background:linear-gradient(90deg,#fffdf5 24%,#d9d4e8 24%);clip-path:polygon(5% 5%,11% 5%,11% 13%,19% 13%,19% 21%,27% 21%,27% 29%,35% 29%,35% 37%,43% 37%,43% 45%,51% 45%,51% 53%,59% 53%,59% 63%,43% 63%,43% 81%,51% 81%,51% 91%,37% 91%,37% 79%,29% 79%,29% 71%,11% 71%,11% 79%,5% 79%);}
.wistral-pixel-pointer__shade{position:absolute;left:37%;top:66%;width:8%;height:8%;background:#55506b;}`

export const PETAL_POINTER_CURSOR_CSS = `.wistral-petal-pointer__outline{${FILLS_BOX}filter:drop-shadow(0 1px 2px rgba(40,20,35,.45));}
.wistral-petal-pointer__outline::before{content:"";position:absolute;inset:0;background:#3b2535;${OUTER_ARROW}}
.wistral-petal-pointer__fill{${FILLS_BOX}background:#fff8f3;${INNER_ARROW}}
.wistral-petal-pointer__dot{position:absolute;left:54%;top:60%;width:28%;height:28%;border-radius:50%;background:radial-gradient(circle at 35% 30%,#fff 0 14%,#ff8fb8 34%,#d9467f);}`

export const NEON_OUTLINE_CURSOR_CSS = `.wistral-neon-pointer__outline{${FILLS_BOX}filter:drop-shadow(0 0 3px #ff3df0);}
.wistral-neon-pointer__outline::before{content:"";position:absolute;inset:0;background:#ff3df0;${OUTER_ARROW}}
.wistral-neon-pointer__core{${FILLS_BOX}background:#190a26;${INNER_ARROW}}`
