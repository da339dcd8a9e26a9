/*
 * Builds the side picture of a vehicle as SVG and returns an address usable in an image tag.
 * `enderecoDoDesenhoDoVeiculo` makes a key from what affects the picture and looks it up in
 * `prontos`; on a miss, `svgDoVeiculo` composes the text and `guardar` stores its address. The map
 * is shared by the whole module, so callers with equal vehicles hold the same address and must not
 * revoke it themselves.
 */
import { caminhoSuave, type Ponto, poligonoArredondado } from './caminhos'
import { lerCorDoVeiculo } from './cor'
import type { IdentidadeDaFrota } from './identidade'
import { ALTURA, LARGURA, type MoldeDoVeiculo } from './moldes'
import { animacaoDoDesenho, faixaDaPintura, gradientesDoDesenho, rodaDesenhada } from './pecas'

export interface ComoDesenhar {
  /** Sem sombra nem reflexos, que num quadro pequeno são ruído. */
  miniatura: boolean
  animar: boolean
}

/**
 * The stripe contrasts with the paint: light on dark cars, dark on the others.
 */
const FAIXA_CLARA = '#f4f5f6'
const FAIXA_ESCURA = '#2b3038'

function svgDoVeiculo(
  molde: MoldeDoVeiculo,
  cor: string,
  logo: string,
  identidade: IdentidadeDaFrota,
  { miniatura, animar }: ComoDesenhar,
): string {
  const { px, py, escala, comprimento, rodas } = molde
  const { hex, escura } = lerCorDoVeiculo(cor)
  // The mould measures y upwards from the ground; `px` and `py` take its points to image
  // coordinates.
  const naImagem = (pontos: readonly Ponto[]): Ponto[] => pontos.map(([x, y]) => [px(x), py(y)])
  const corpo = caminhoSuave(naImagem(molde.corpo), molde.quinas)
  // The same outline serves as clip, paint and light layers, so they coincide exactly.
  const cheio = (pintura: string, resto = '') => `<path d="${corpo}" fill="${pintura}" ${resto}/>`
  // Wheel arches are 16% larger than the wheel and share its centre, one radius above the ground.
  // They are drawn inside the body clip, and motorcycles get none.
  const caixas = rodas.map(
    ({ x, raio }) => `<circle cx="${px(x)}" cy="${py(raio)}" r="${raio * 1.16 * escala}" fill="url(#caixa)"/>`,
  )
  const linha = (a: Ponto, b: Ponto) => `M${px(a[0])} ${py(a[1])}L${px(b[0])} ${py(b[1])}`
  // `tamanho` is a percentage of the vehicle's length: 20 gives a fifth. The logo's box is half as
  // high as it is wide and is centred on its position.
  const largura = (comprimento * escala * identidade.tamanho) / 100
  const alto = Math.max(...molde.corpo.map(([, y]) => y))
  const xDaLogo = px(comprimento * identidade.posX)
  // `posY` counts down from the top while the mould counts up, hence the inversion: with a height
  // of 1.5, 0.55 gives 0.675 above the ground.
  const yDaLogo = py(alto * (1 - identidade.posY))
  // Lightening needs both dark paint and the option turned on.
  const clarear = escura && identidade.logoClaraNoEscuro ? 'filter="url(#clara)"' : ''
  return [
    `<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 ${LARGURA} ${ALTURA}" width="${LARGURA}" height="${ALTURA}">`,
    `<defs>${gradientesDoDesenho(escura)}<clipPath id="corpo">${cheio('#000')}</clipPath></defs>`,
    animar ? `<style>${animacaoDoDesenho()}</style>` : '',
    '<g class="carro">',
    miniatura
      ? ''
      : `<ellipse cx="${LARGURA / 2}" cy="${py(0)}" rx="${comprimento * escala * 0.52}" ry="16" fill="url(#sombra)"/>`,
    ...rodas.map(({ x }) => `<ellipse cx="${px(x)}" cy="${py(0)}" rx="46" ry="7" fill="url(#contato)"/>`),
    ...(molde.hastes ?? []).map(
      ([a, b]) => `<path d="${linha(a, b)}" stroke="#4a5058" stroke-width="11" stroke-linecap="round"/>`,
    ),
    cheio(hex, 'stroke="#000" stroke-opacity="0.35" stroke-width="2"'),
    `<g clip-path="url(#corpo)">`,
    faixaDaPintura(identidade.faixa, molde, escura ? FAIXA_CLARA : FAIXA_ESCURA),
    cheio('url(#luz)'),
    miniatura ? '' : cheio('url(#horizonte)'),
    `<rect y="${py(0.34)}" width="${LARGURA}" height="40" fill="url(#plastico)"/>`,
    ...(rodas[0]?.tipo === 'moto' ? [] : caixas),
    '</g>',
    ...molde.janelas.map(janela => `<path d="${poligonoArredondado(naImagem(janela), 10)}" fill="url(#vidro)"/>`),
    ...(miniatura
      ? []
      : molde.janelas.map(janela => {
          // The shine is a triangle over the first three points of the window, so a window needs
          // at least three.
          const [a, b, c] = naImagem(janela) as [Ponto, Ponto, Ponto]
          return `<path d="M${a.join(' ')}L${b.join(' ')}L${c.join(' ')}Z" fill="url(#brilho)" opacity="0.16"/>`
        })),
    ...molde.portas.map(
      ([a, b]) => `<path d="${linha(a, b)}" stroke="#000" stroke-opacity="0.28" stroke-width="1.6"/>`,
    ),
    ...molde.macanetas.map(
      ([x, y]) => `<rect x="${px(x)}" y="${py(y)}" width="30" height="6" rx="3" fill="#000" opacity="0.4"/>`,
    ),
    `<path d="${poligonoArredondado(naImagem(molde.farol), 6)}" fill="url(#farol)" stroke="#5b6672" stroke-width="1"/>`,
    `<path d="${poligonoArredondado(naImagem(molde.lanterna), 6)}" fill="url(#lanterna)"/>`,
    ...rodas.map(({ x, raio, raios, tipo }) => rodaDesenhada(px(x), py(raio), raio * escala, raios, tipo)),
    logo &&
      `<image class="logo" href="${logo}" x="${xDaLogo - largura / 2}" y="${yDaLogo - largura / 4}" width="${largura}" height="${largura / 2}" ${clarear}/>`,
    '</g></svg>',
  ].join('')
}

/** Uma tela pede todos os endereços antes de desenhar o primeiro: um que se largasse no meio seria uma imagem partida. */
const MAXIMO_NA_MEMORIA = 400
/**
 * A `Map` keeps insertion order, so its first entry is the oldest one.
 */
const prontos = new Map<string, string>()

/** Duas logos do mesmo tamanho não se confundem, e a chave não leva a imagem inteira. */
function marcaDaLogo(logo: string): string {
  let soma = 0
  // `| 0` keeps the sum within 32 bits; 'ab' gives 97 * 31 + 98 = 3105, and the mark '2:3105'.
  for (let i = 0; i < logo.length; i++) soma = (soma * 31 + logo.charCodeAt(i)) | 0
  return `${logo.length}:${soma}`
}

function guardar(chave: string, endereco: string): void {
  // Destructuring takes the first entry of a full map; below the limit the empty array leaves it
  // undefined. Reading an address does not renew its age.
  const [maisAntiga] = prontos.size >= MAXIMO_NA_MEMORIA ? prontos : []
  if (maisAntiga) {
    prontos.delete(maisAntiga[0])
    // Only blob addresses hold memory until revoked; data addresses vanish with their string.
    if (maisAntiga[1].startsWith('blob:')) URL.revokeObjectURL(maisAntiga[1])
  }
  prontos.set(chave, endereco)
}

/** O endereço da imagem, o mesmo para todos os carros iguais. */
export function enderecoDoDesenhoDoVeiculo(
  molde: MoldeDoVeiculo,
  cor: string,
  logo: string,
  identidade: IdentidadeDaFrota,
  como: ComoDesenhar,
): string {
  const { tamanho, posX, posY, faixa, logoClaraNoEscuro } = identidade
  // Any new option that changes the picture must enter this key, or different vehicles would share
  // one image. Positions are rounded to three decimals, so 0.4501 and 0.4504 share an entry. The
  // colour goes in as written, so 'prata' and 'Prata' make two.
  const chave = [
    molde.id,
    cor,
    marcaDaLogo(logo),
    tamanho,
    posX.toFixed(3),
    posY.toFixed(3),
    faixa,
    logoClaraNoEscuro,
    como.miniatura,
    como.animar,
  ].join('|')
  const pronto = prontos.get(chave)
  if (pronto) return pronto
  const svg = svgDoVeiculo(molde, cor, logo, identidade, como)
  const endereco =
    typeof URL.createObjectURL === 'function'
      ? URL.createObjectURL(new Blob([svg], { type: 'image/svg+xml' }))
      : `data:image/svg+xml;charset=utf-8,${encodeURIComponent(svg)}`
  guardar(chave, endereco)
  return endereco
}
