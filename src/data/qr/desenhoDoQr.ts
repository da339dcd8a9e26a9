import { encode } from 'uqr'

/** A margem branca que a norma pede: sem ela, muitos leitores não acham o código. */
const MARGEM = 4

/** O lado, em módulos, e o traçado SVG dos módulos escuros. Sem a margem, é quem o põe no papel que deixa o branco. */
export function desenhoDoQr(texto: string, margem = MARGEM): { lado: number; tracado: string } {
  const { size, data } = encode(texto, { ecc: 'M', border: margem })
  const modulos = data.flatMap((linha, y) => linha.flatMap((escuro, x) => (escuro ? [`M${x} ${y}h1v1h-1z`] : [])))
  return { lado: size, tracado: modulos.join('') }
}

/** O código como endereço de imagem, para um `<img>` de tela ou de papel. */
export function imagemDoQr(texto: string, margem?: number): string {
  const { lado, tracado } = desenhoDoQr(texto, margem)
  const svg = `<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 ${lado} ${lado}" width="${lado * 8}" height="${lado * 8}" shape-rendering="crispEdges"><path fill="#fff" d="M0 0h${lado}v${lado}H0z"/><path d="${tracado}"/></svg>`
  return `data:image/svg+xml;base64,${btoa(svg)}`
}
