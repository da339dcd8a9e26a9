const COMECO = /^data:image\/(?:png;base64,iVBORw0KGgo|jpeg;base64,\/9j\/)[A-Za-z0-9+/]+={0,2}$/
/** Um desenho tem uns 20 kB; com menos do que isto não há traço nenhum. */
const MENOR = Math.ceil(100 / 3) * 4
const MAIOR = 300_000

/**
 * Se isto pode ser o desenho de uma assinatura. As regras de gravação correm também na página, que não espera por uma
 * imagem para a abrir: o servidor, onde pode, abre-a com `lerDesenho`.
 */
export const ehDesenho = (valor: unknown): valor is string =>
  typeof valor === 'string' &&
  valor.length <= MAIOR &&
  COMECO.test(valor) &&
  valor.length - valor.indexOf(',') - 1 > MENOR
