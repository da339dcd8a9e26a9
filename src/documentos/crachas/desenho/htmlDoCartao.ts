/*
 * Draws one face of a badge as an HTML string, for the editor on screen or for printing. The face
 * is a block sized in mm or px that sets the unit --u, with the background art first and then the
 * visible elements of that side. Each element is sent by type, and for fields by the catalogue's
 * kind of drawing, to a function that works out its content and wraps it in a positioned box. An
 * empty string means there is nothing to draw. The mode decides between real values and
 * placeholders.
 */
import { escaparHtml, textoEscapadoEmHtml } from '@/data/papel/html'
import { desenhoDoQr } from '@/data/qr/desenhoDoQr'
import { campoDoCatalogo } from '../modelo/catalogoDeCampos'
import { preenchimentoEmCss } from '../modelo/cores'
import { normalizarModelo } from '../modelo/normalizarModelo'
import { valorDoCampo } from '../modelo/valorDoCampo'
import type { Alinhamento, DadosDoCracha, ElementoDoCracha, Face, ModeloDeCracha } from '../tipos'
import { ajustarTexto, escalaDasLinhas, familiaDaFonte, type TextoAjustado } from './ajustarTexto'
import { desenhoDaForma } from './desenhoDaForma'
import type { ImagensDoPapel } from './imagensDoPapel'

export interface OpcoesDeDesenho {
  modo: 'editor' | 'emissao'
  dados: DadosDoCracha
  /**
   * Either real millimetres, with the size taken from the model, or a height in pixels from which
   * the width follows.
   */
  escala: { unidade: 'mm' } | { alturaPx: number }
  marcaDeCorte?: boolean
  /** Vão para o bloco do cartão, com os valores escapados. */
  atributos?: Readonly<Record<string, string>>
  /** Onde as imagens que se repetem de cartão em cartão ficam escritas uma vez só. */
  imagens?: ImagensDoPapel
}

interface Cartao {
  modelo: ModeloDeCracha
  opcoes: OpcoesDeDesenho
}

const ALINHADO: Record<Alinhamento, string> = { esquerda: 'left', centro: 'center', direita: 'right' }
const NA_CAIXA: Record<Alinhamento, string> = { esquerda: 'flex-start', centro: 'center', direita: 'flex-end' }

/**
 * Four decimals are enough for layout and keep long fractions out of the markup: 33.333333 becomes
 * 33.3333.
 */
const semRuido = (n: number) => Math.round(n * 10_000) / 10_000
const unidades = (n: number) => `calc(var(--u)*${semRuido(n)})`
/**
 * Converts millimetres to hundredths of the card's height, the unit behind --u. On a 54 mm card
 * 1.4 mm gives about 2.5926 units, and at 0.54 mm per unit that prints as 1.4 mm again.
 */
const emUnidades = (mm: number, { alturaMm }: ModeloDeCracha) => (mm / alturaMm) * 100

function figura(endereco: string, { opcoes }: Cartao, inteira = false): string {
  const classe = inteira ? 'inteira' : ''
  // With a registry, an image embedded as data comes back as a class whose rule holds the bytes
  // once. An ordinary address, or drawing without a registry, falls through to a plain img.
  const repetida = opcoes.imagens?.classeDe(endereco)
  if (repetida) return `<i class="figura ${repetida} ${classe}"></i>`
  return `<img class="${classe}" src="${escaparHtml(endereco)}" alt="">`
}

const noLugarDe = (palavras: string, mm: number, { modelo }: Cartao) =>
  `<span class="vago" style="font-size:${unidades(emUnidades(mm, modelo))}">${escaparHtml(palavras)}</span>`

function estiloDaCaixa({ preenchimento, espessuraBorda, corBorda, raio }: ElementoDoCracha, fundo?: string): string {
  // The fallback background applies only when the element has no fill of its own. A border needs
  // both a thickness above zero and a colour.
  const cor = preenchimento ?? fundo
  return [
    cor && `background:${cor}`,
    espessuraBorda > 0 && corBorda && `border:${unidades(espessuraBorda)} solid ${corBorda}`,
    raio > 0 && `border-radius:${unidades(raio)}`,
  ]
    .filter(Boolean)
    .join(';')
}

/**
 * Position and size are percentages of the card, so the same element works at any scale. The style
 * is escaped as a whole, since it sits inside a quoted attribute, but the inner HTML is inserted
 * as given: callers must escape their own text before passing it.
 */
function caixa(elemento: ElementoDoCracha, estilo: string, dentro: string, classes = ''): string {
  const { id, x, y, largura, altura, rotacao, opacidade } = elemento
  const lugar = [
    `left:${semRuido(x)}%;top:${semRuido(y)}%;width:${semRuido(largura)}%;height:${semRuido(altura)}%`,
    rotacao && `transform:rotate(${semRuido(rotacao)}deg)`,
    opacidade < 1 && `opacity:${semRuido(opacidade)}`,
    estilo,
  ]
  return `<div data-el="${escaparHtml(id)}" class="${classes}" style="${escaparHtml(lugar.filter(Boolean).join(';'))}">${dentro}</div>`
}

/**
 * The scale multiplies the font size alone; letter spacing keeps its set value however much the
 * text shrinks.
 */
function estiloDoTexto(elemento: ElementoDoCracha, escala = 1): string {
  const { fonte, tamanho, cor, peso, italico, espacamento, alinhamento } = elemento
  return [
    `font-family:${familiaDaFonte(fonte)}`,
    `font-size:${unidades(tamanho * escala)}`,
    `color:${cor}`,
    `font-weight:${peso}`,
    italico && 'font-style:italic',
    espacamento && `letter-spacing:${unidades(espacamento)}`,
    `text-align:${ALINHADO[alinhamento]}`,
  ]
    .filter(Boolean)
    .join(';')
}

const emMaiusculas = (texto: string, sim: boolean) => (sim ? texto.toLocaleUpperCase('pt-BR') : texto)

/** O que se mostra na caixa, e se é o valor ou só o lugar dele. */
function textoDaCaixa(elemento: ElementoDoCracha, { opcoes }: Cartao) {
  // Callers reach this only for text fields, which must have a catalogue key.
  const chave = elemento.campo!
  const { rotulo, marcadorCurto, origem } = campoDoCatalogo(chave)
  const valor = valorDoCampo(chave, opcoes.dados, elemento.conteudo)
  // On paper the value goes out as it is, even when blank; the caller then drops the box. The
  // placeholders below belong to the editor.
  if (opcoes.modo === 'emissao') return { texto: valor, vago: '' }
  // Person fields show their label in the editor whatever the data says. The short marker replaces
  // it when the box already prints a label in front, so the same words don't appear twice.
  if (origem === 'pessoa') return { texto: (elemento.comRotulo && marcadorCurto) || rotulo, vago: 'sem-valor' }
  if (valor.trim()) return { texto: valor, vago: '' }
  return chave === 'texto'
    ? { texto: 'Texto livre sem conteúdo — sai em branco', vago: 'vazio' }
    : { texto: rotulo, vago: 'sem-valor' }
}

function caixaDeTexto(elemento: ElementoDoCracha, cartao: Cartao): string {
  const { modelo } = cartao
  const { campo, maiusculas, comRotulo, tamanho, peso, alinhamento, variasLinhas } = elemento
  const { texto, vago } = textoDaCaixa(elemento, cartao)
  // Blank text removes the whole box, border and fill included, not just the letters.
  if (!texto.trim()) return ''
  const valor = emMaiusculas(texto, maiusculas)
  // Free text gets no label. For other fields a missing label falls back to the catalogue's, while
  // an empty or blank one is a choice to print none.
  const escrito = comRotulo && campo !== 'texto' ? (elemento.rotulo ?? campoDoCatalogo(campo!).rotulo).trim() : ''
  const rotulo = escrito && {
    texto: `${emMaiusculas(escrito, elemento.rotuloMaiusculas ?? maiusculas)}: `,
    tamanho: elemento.rotuloTamanho ?? tamanho,
    peso: elemento.rotuloPeso ?? 700,
  }
  const comQuebra = valor.includes('\n')
  // Boxes use border-box sizing, so the border eats into the room for text on both sides.
  const borda = 2 * elemento.espessuraBorda
  // Width is stored as a percentage of the card's width but font sizes are in hundredths of its
  // height, so it is converted before measuring. A box 50 wide on an 86 by 54 mm card has 79.63
  // units, less the border.
  const pedido = {
    rotulo: rotulo || null,
    valor: { texto: valor, tamanho, peso },
    fonte: elemento.fonte,
    espacamento: elemento.espacamento,
    largura: (elemento.largura * modelo.larguraMm) / modelo.alturaMm - borda,
    altura: elemento.altura - borda,
  }
  const ajustar = (): TextoAjustado => {
    // Text without automatic fitting keeps its set size, and so does the editor's empty-text
    // notice, which wraps instead.
    if (!elemento.ajustar || vago === 'vazio') return { escala: 1, linhas: null }
    // Text that may wrap, or that already has line breaks, is only scaled. Otherwise ajustarTexto
    // may also return the lines it split the text into.
    return variasLinhas || comQuebra ? { escala: escalaDasLinhas(pedido), linhas: null } : ajustarTexto(pedido)
  }
  const { escala, linhas } = ajustar()
  const corDoRotulo = elemento.rotuloCor ? `color:${elemento.rotuloCor}` : 'opacity:.72'
  // The label shrinks by the same scale as the value, since both were measured together in one
  // box.
  const antes = rotulo
    ? `<b style="font-size:${unidades(rotulo.tamanho * escala)};font-weight:${rotulo.peso};${corDoRotulo}">${escaparHtml(rotulo.texto)}</b>`
    : ''
  const estilo = [estiloDaCaixa(elemento), `justify-content:${NA_CAIXA[alinhamento]}`, estiloDoTexto(elemento, escala)]
  // Lines chosen by the fitting go out under a class that keeps those breaks and adds no others,
  // or the measured scale would no longer hold. The other class lets the browser wrap.
  const forma = linhas ? 'duas' : variasLinhas || comQuebra || vago === 'vazio' ? 'linhas' : ''
  return caixa(
    elemento,
    estilo.filter(Boolean).join(';'),
    `<span>${antes}${textoEscapadoEmHtml(linhas ? linhas.join('\n') : valor)}</span>`,
    ['letras', forma, vago].filter(Boolean).join(' '),
  )
}

/** Quem autentica, numa linha; se ela não cabe, o cargo desce para a de baixo. */
function nomeDeQuemAssina(elemento: ElementoDoCracha, cartao: Cartao): string {
  const { modelo, opcoes } = cartao
  const { nome = '', cargo = '' } = opcoes.dados.quemAutentica ?? {}
  // Without a name nothing is written, so a job title does not appear alone.
  if (!nome.trim()) return ''
  const tamanho = emUnidades(1.4, modelo)
  const largura = (elemento.largura * modelo.larguraMm) / modelo.alturaMm
  const medida = { fonte: elemento.fonte, espacamento: 0, largura, altura: tamanho * 1.2 }
  // Only the scale is used; the height of 1.2 times the size leaves room for a single line.
  const emUmaLinha = (texto: string) => ajustarTexto({ ...medida, valor: { texto, tamanho, peso: 600 } }).escala
  const juntos = [nome, cargo].filter(parte => parte.trim()).join(' · ')
  // Name and job share a line while it shrinks to no less than 80 percent. At a scale of 0.7 they
  // split into two lines, and each is then fitted again by itself, so the shorter one may come out
  // larger.
  const linhas = emUmaLinha(juntos) >= 0.8 ? [juntos] : [nome, cargo].filter(parte => parte.trim())
  return linhas
    .map(
      linha =>
        `<div style="font-size:${unidades(tamanho * emUmaLinha(linha))};font-weight:600">${escaparHtml(linha)}</div>`,
    )
    .join('')
}

function caixaDaAssinatura(elemento: ElementoDoCracha, cartao: Cartao): string {
  const { modelo, opcoes } = cartao
  const { rotulo, rotuloTamanho, rotuloCor, rotuloPeso, rotuloMaiusculas, cor } = elemento
  // A signature version stored for this element's colour wins over the general one.
  const assinatura = opcoes.dados.assinaturasClaras?.get(cor) ?? opcoes.dados.assinaturaDataUrl
  // With no signature the editor shows a placeholder, while paper leaves the space blank above the
  // line, which is drawn either way.
  const rubrica = assinatura
    ? figura(assinatura, cartao, true)
    : opcoes.modo === 'editor'
      ? noLugarDe('Assinatura do responsável', 1.7, cartao)
      : ''
  // A missing label gives the default wording and an empty one removes the caption. Capitals apply
  // unless they were turned off explicitly.
  const legenda = emMaiusculas((rotulo ?? 'Autenticado pela empresa').trim(), rotuloMaiusculas !== false)
  const tamanho = rotuloTamanho ?? emUnidades(1.4, modelo)
  const embaixo = legenda
    ? `<div style="font-size:${unidades(tamanho)};font-weight:${rotuloPeso ?? 700};color:${rotuloCor ?? cor}">${escaparHtml(legenda)}</div>`
    : ''
  return caixa(
    elemento,
    `${estiloDaCaixa(elemento)};color:${cor};font-family:${familiaDaFonte(elemento.fonte)}`,
    `<div class="rubrica">${rubrica}</div><div class="risco" style="border-color:${cor}"></div>${nomeDeQuemAssina(elemento, cartao)}${embaixo}`,
    'assina solto',
  )
}

/**
 * Matches only a square drawing that starts at 0 0; the back reference demands equal sides.
 * Anything else, including a code that already has its margin, passes through comMargem unchanged.
 * A side of 25 becomes a view box from -2 -2 measuring 29 by 29.
 */
const SEM_MARGEM = /^<svg\b[^>]*\bviewBox="0 0 (\d+) \1"/

/** O desenho vem sem margem; sem dois módulos brancos em volta, um fundo escuro esconde o código do leitor. */
const comMargem = (svg: string): string =>
  svg.replace(SEM_MARGEM, (inicio, lado) =>
    inicio.replace(/viewBox="[^"]*"/, `viewBox="-2 -2 ${Number(lado) + 4} ${Number(lado) + 4}"`),
  )

/** O código como texto SVG, sem margem. */
export function qrEmSvg(texto: string): string {
  // The 0 asks for no margin, which gives the view box comMargem recognises.
  const { lado, tracado } = desenhoDoQr(texto, 0)
  return `<svg viewBox="0 0 ${lado} ${lado}" shape-rendering="crispEdges"><path d="${tracado}"/></svg>`
}

/**
 * Sample code for the editor, built on first use and then reused, because its text is fixed.
 */
let qrDeAmostra = ''

function caixaDoQr(elemento: ElementoDoCracha, cartao: Cartao): string {
  const { modelo, opcoes } = cartao
  if (opcoes.modo === 'editor') {
    qrDeAmostra ||= qrEmSvg('Exemplo: o código de verdade nasce com o crachá.')
    const legenda = `<small style="font-size:${unidades(emUnidades(1.6, modelo))}">QR de verificação</small>`
    return caixa(elemento, estiloDaCaixa(elemento, '#ffffff'), comMargem(qrDeAmostra) + legenda, 'qr')
  }
  // No code, no box: unlike the photo, a missing QR leaves no placeholder on paper. The white
  // fallback fill keeps the code readable when the element has no fill.
  const { qrSvg } = opcoes.dados
  return qrSvg ? caixa(elemento, estiloDaCaixa(elemento, '#ffffff'), comMargem(qrSvg), 'qr') : ''
}

function caixaDaImagem(
  elemento: ElementoDoCracha,
  cartao: Cartao,
  endereco: string | null | undefined,
  oQue: {
    inteira?: boolean
    editor: string
    emissao?: string
  },
): string {
  // The words decide what a missing image does. A photo has words for both modes, so it prints a
  // marked box; a logo has them for the editor alone, so on paper its box disappears.
  const { modo } = cartao.opcoes
  const palavras = modo === 'editor' ? oQue.editor : oQue.emissao
  if (!endereco && !palavras) return ''
  const dentro = endereco ? figura(endereco, cartao, oQue.inteira) : noLugarDe(palavras!, 2, cartao)
  return caixa(elemento, estiloDaCaixa(elemento), dentro)
}

/** Um elemento já normalizado; vazio, quando não há o que desenhar. */
export function htmlDoElemento(modelo: ModeloDeCracha, elemento: ElementoDoCracha, opcoes: OpcoesDeDesenho): string {
  if (elemento.oculto) return ''
  const cartao: Cartao = { modelo, opcoes }
  const { dados, modo } = opcoes
  if (elemento.tipo === 'forma') {
    if (elemento.forma === 'retangulo') return caixa(elemento, estiloDaCaixa(elemento), '')
    if (elemento.forma === 'elipse')
      return caixa(elemento, `${estiloDaCaixa({ ...elemento, raio: 0 })};border-radius:50%`, '')
    // Other shapes carry their own fill and border inside the drawing, so the box gets no style.
    // They need the card's proportions, because the box's two percentages refer to different
    // lengths.
    return caixa(elemento, '', desenhoDaForma(elemento, modelo.larguraMm / modelo.alturaMm), 'solto')
  }
  if (elemento.tipo === 'imagem') return caixaDaImagem(elemento, cartao, elemento.imagemUrl, { editor: 'Imagem' })
  switch (campoDoCatalogo(elemento.campo!).desenho) {
    case 'foto':
      // The editor passes null on purpose, so it shows the placeholder even if the data has a
      // photo.
      return caixaDaImagem(elemento, cartao, modo === 'emissao' ? dados.fotoUrl : null, {
        editor: 'Foto 3x4',
        emissao: 'FOTO 3x4',
      })
    case 'logo':
      return caixaDaImagem(elemento, cartao, dados.empresa?.logoDataUrl, { editor: 'Logo da empresa', inteira: true })
    case 'assinatura':
      return caixaDaAssinatura(elemento, cartao)
    case 'qr':
      return caixaDoQr(elemento, cartao)
    case 'texto':
      return caixaDeTexto(elemento, cartao)
  }
}

const doLado = ({ fundoFrente, fundoVerso, fundoCorFrente, fundoCorVerso }: ModeloDeCracha, face: Face) =>
  face === 'frente' ? { arte: fundoFrente, cor: fundoCorFrente } : { arte: fundoVerso, cor: fundoCorVerso }

/** Uma arte basta para imprimir a face; só a cor do fundo, não. */
export const temOQueImprimir = (modelo: ModeloDeCracha, face: Face): boolean =>
  !!doLado(modelo, face).arte || modelo.campos.some(campo => campo.face === face && !campo.oculto)

/** Uma face de um crachá. Quem a põe na página leva junto `estiloDosCartoes`. */
export function htmlDoCartao(guardado: unknown, face: Face, opcoes: OpcoesDeDesenho): string {
  // Accepts a model in whatever form it was stored; the drawing below counts on a normalised one.
  return htmlDoCartaoLido(normalizarModelo(guardado), face, opcoes)
}

/** Para quem desenha muitos do mesmo modelo, já normalizado. */
export function htmlDoCartaoLido(modelo: ModeloDeCracha, face: Face, opcoes: OpcoesDeDesenho): string {
  // A face with nothing to print yields no card on paper. The editor still draws it, so an empty
  // side can be worked on.
  if (opcoes.modo === 'emissao' && !temOQueImprimir(modelo, face)) return ''
  const { larguraMm, alturaMm } = modelo
  const { escala, marcaDeCorte, atributos = {} } = opcoes
  // At 540 px high, an 86 by 54 mm card comes out 860 px wide and --u is 5.4 px; in millimetres
  // the same card has --u at 0.54 mm.
  const [largura, altura, medida] =
    'unidade' in escala
      ? [larguraMm, alturaMm, 'mm']
      : [(escala.alturaPx * larguraMm) / alturaMm, escala.alturaPx, 'px']
  const { arte, cor } = doLado(modelo, face)
  const estilo = [
    `--u:${semRuido(altura / 100)}${medida}`,
    `width:${semRuido(largura)}${medida}`,
    `height:${semRuido(altura)}${medida}`,
    cor && `background:${preenchimentoEmCss(cor)}`,
  ]
  const extras = Object.entries(atributos).map(([nome, valor]) => ` ${nome}="${escaparHtml(valor)}"`)
  // Order is depth: the art comes first so the elements lie over it, and an element later in the
  // list covers the earlier ones.
  return [
    `<div class="cracha${marcaDeCorte ? ' com-corte' : ''}" style="${estilo.filter(Boolean).join(';')}"${extras.join('')}>`,
    arte ? `<div class="arte">${figura(arte, { modelo, opcoes })}</div>` : '',
    ...modelo.campos.flatMap(campo => (campo.face === face ? htmlDoElemento(modelo, campo, opcoes) : [])),
    '</div>',
  ].join('')
}
