/*
 * Validates the body layouts stored for each type of paper and joins the sections and free blocks
 * of a paper into HTML. Stored data goes through normalizarCorpo, and aplicarCorpos keeps the
 * result in a module map that montarCorpoDoPapel reads, so saved layouts count only after
 * aplicarCorpos has run. comCorpoProvisorio puts one unsaved layout ahead of that map while a
 * callback runs. Section ids declared in DECLARACOES tie the stored order to the HTML that the
 * caller supplies.
 */
import { comoLista } from '@nuvem/comum/valores'
import { DECLARACOES, type SecaoDoCorpo } from './declaracoes'
import { type Alinhamento, ehIdentificador, MAXIMO_DA_IMAGEM } from './desenho'
import { ehImagemEmDados, escaparHtml, textoEscapadoEmHtml } from './html'
import { limparTextoDoPapel, preencherVariaveis, type TextosDoTipoDePapel, type Variaveis } from './textosDosPapeis'

export type BlocoLivre = { id: string } & (
  | { tipo: 'texto'; texto: string; estilo: keyof typeof ESTILOS_DO_TEXTO; alinhamento: Alinhamento }
  | { tipo: 'imagem'; dataUrl: string; larguraPct: number; alinhamento: Alinhamento; legenda?: string }
  | { tipo: 'assinatura'; nome: string; cargo?: string; rubricaDataUrl: string | null }
  | { tipo: 'espaco'; alturaMm: number }
  | { tipo: 'quebra' }
)

/**
 * After normalizing, ordem holds each declared section and each block once, hidden sections
 * included, so a section shown again returns to its place.
 */
export interface CorpoPersonalizado {
  ordem: string[]
  ocultas: string[]
  blocos: BlocoLivre[]
}

export interface AssinanteDoBloco {
  nome: string
  cargo: string | null
  rubricaDataUrl: string | null
}
/**
 * The returned HTML goes into the paper as it is, so the function must escape the name and the
 * role itself.
 */
export type DesenharAssinatura = (assinante: AssinanteDoBloco) => string

export const MAXIMO_DE_BLOCOS = 30
/** Textos e imagens de um tipo cabem num documento do banco. */
export const ORCAMENTO_DE_IMAGENS_DO_CORPO = 800_000

/**
 * The keys are also the accepted values of estilo: after a key is renamed, blocks stored with the
 * old one fall back to "normal".
 */
export const ESTILOS_DO_TEXTO = {
  normal: 'font-size:10.5px;line-height:1.5;margin:8px 0',
  destaque: 'font-size:11px;padding:8px 12px;border-left:3px solid currentColor;background:#f8fafc;margin:10px 0',
  titulo: 'font-size:13px;font-weight:700;margin:14px 0 6px',
}
const ALINHAR: Record<Alinhamento, string> = { esquerda: 'left', centro: 'center', direita: 'right' }

let corpos = new Map<string, CorpoPersonalizado>()
/**
 * Null means no preview is running; an object whose corpo is null previews the declared order and
 * hides the saved layout.
 */
let provisorio: { tipo: string; corpo: CorpoPersonalizado | null } | null = null

type Campos = Record<string, unknown>

/**
 * hasOwn keeps a type such as "constructor" from reaching the object's prototype.
 */
const secoesDeclaradas = (tipo: string): readonly SecaoDoCorpo[] =>
  Object.hasOwn(DECLARACOES, tipo) ? DECLARACOES[tipo]!.secoes : []

const umaVezCada = (lista: unknown, serve: (id: string) => boolean): string[] => [
  ...new Set(comoLista(lista).filter((id): id is string => typeof id === 'string' && serve(id))),
]
const chaveDe = <T extends object>(tabela: T, valor: unknown, padrao: keyof T): keyof T =>
  typeof valor === 'string' && Object.hasOwn(tabela, valor) ? (valor as keyof T) : padrao
/**
 * Rounds, then clamps: for an image width, 12.6 gives 13 and 500 gives 100, while the string "50"
 * gives the default 40.
 */
const inteiro = (valor: unknown, minimo: number, maximo: number, padrao: number): number =>
  typeof valor === 'number' && Number.isFinite(valor) ? Math.min(Math.max(Math.round(valor), minimo), maximo) : padrao
const umaLinha = (valor: unknown, max: number) => (typeof valor === 'string' ? limparTextoDoPapel(valor, { max }) : '')

type AceitarImagem = (valor: unknown) => string | null

/**
 * Copies only known fields. Null drops the block: a text left empty, an image refused, a signature
 * without a name or an unknown type.
 */
function normalizarBloco(id: string, bloco: Campos, aceitarImagem: AceitarImagem): BlocoLivre | null {
  switch (bloco.tipo) {
    case 'texto': {
      const texto =
        typeof bloco.texto === 'string' ? limparTextoDoPapel(bloco.texto, { multilinha: true, max: 2000 }) : ''
      const estilo = chaveDe(ESTILOS_DO_TEXTO, bloco.estilo, 'normal')
      return texto
        ? { id, tipo: 'texto', texto, estilo, alinhamento: chaveDe(ALINHAR, bloco.alinhamento, 'esquerda') }
        : null
    }
    case 'imagem': {
      const dataUrl = aceitarImagem(bloco.dataUrl)
      const legenda = umaLinha(bloco.legenda, 160)
      return dataUrl
        ? {
            id,
            tipo: 'imagem',
            dataUrl,
            larguraPct: inteiro(bloco.larguraPct, 10, 100, 40),
            alinhamento: chaveDe(ALINHAR, bloco.alinhamento, 'centro'),
            ...(legenda && { legenda }),
          }
        : null
    }
    case 'assinatura': {
      const nome = umaLinha(bloco.nome, 120)
      const cargo = umaLinha(bloco.cargo, 120)
      // The image is tested only when there is a name, so a dropped signature spends none of the
      // image budget.
      return nome
        ? { id, tipo: 'assinatura', nome, ...(cargo && { cargo }), rubricaDataUrl: aceitarImagem(bloco.rubricaDataUrl) }
        : null
    }
    case 'espaco':
      return { id, tipo: 'espaco', alturaMm: inteiro(bloco.alturaMm, 2, 80, 10) }
    case 'quebra':
      return { id, tipo: 'quebra' }
    default:
      return null
  }
}

function normalizarBlocos(guardados: unknown, declaradas: readonly SecaoDoCorpo[]): BlocoLivre[] {
  // Section ids count as taken because assembly looks for a block first: a block with a section's
  // id would replace even a fixed section.
  const usados = new Set(declaradas.map(secao => secao.id))
  const blocos: BlocoLivre[] = []
  let gasto = 0
  // Blocks share this budget in stored order, counted in characters of the data URL. With 700,000
  // spent, one of 150,000 is refused, yet a later one of 100,000 can still fit exactly.
  const aceitarImagem: AceitarImagem = valor => {
    if (!ehImagemEmDados(valor, MAXIMO_DA_IMAGEM) || gasto + valor.length > ORCAMENTO_DE_IMAGENS_DO_CORPO) return null
    gasto += valor.length
    return valor
  }
  for (const guardado of comoLista(guardados).slice(0, MAXIMO_DE_BLOCOS)) {
    if (typeof guardado !== 'object' || guardado === null) continue
    const { id } = guardado as Campos
    if (!ehIdentificador(id) || usados.has(id)) continue
    const bloco = normalizarBloco(id, guardado as Campos, aceitarImagem)
    if (!bloco) continue
    // Taken only once the block is accepted, so a rejected entry does not stop a later one with
    // the same id.
    usados.add(id)
    blocos.push(bloco)
  }
  return blocos
}

/** A ordem guardada, com cada seção que ela não conhece logo depois da que vem antes dela no papel. */
function completarOrdem(guardada: unknown, secoes: readonly string[], blocos: readonly string[]): string[] {
  const conhecidos = new Set([...secoes, ...blocos])
  const ordem = umaVezCada(guardada, id => conhecidos.has(id))
  // Going in declared order guarantees that the previous section is already placed. With sections
  // a, b, c and a stored order c, x, a, section b goes after a: c, x, a, b.
  for (const [i, secao] of secoes.entries())
    if (!ordem.includes(secao)) ordem.splice(i === 0 ? 0 : ordem.indexOf(secoes[i - 1]!) + 1, 0, secao)
  return [...ordem, ...blocos.filter(id => !ordem.includes(id))]
}

/** Nulo quando o corpo não foi mexido. */
export function normalizarCorpo(tipo: string, guardado: unknown): CorpoPersonalizado | null {
  if (typeof guardado !== 'object' || guardado === null) return null
  const corpo = guardado as Campos
  const declaradas = secoesDeclaradas(tipo)
  const secoes = declaradas.map(secao => secao.id)
  const blocos = normalizarBlocos(corpo.blocos, declaradas)
  const ordem = completarOrdem(
    corpo.ordem,
    secoes,
    blocos.map(bloco => bloco.id),
  )
  const ocultas = umaVezCada(corpo.ocultas, id => declaradas.some(secao => secao.id === id && !secao.fixa))
  // Without blocks, ordem has exactly the declared ids, so comparing positions is enough to detect
  // a change.
  const mexido = blocos.length > 0 || ocultas.length > 0 || ordem.some((id, i) => id !== secoes[i])
  return mexido ? { ordem, ocultas, blocos } : null
}

export function aplicarCorpos(registros: readonly Partial<TextosDoTipoDePapel>[]): void {
  const novos = new Map<string, CorpoPersonalizado>()
  for (const { id, corpo } of registros) {
    const normalizado = typeof id === 'string' ? normalizarCorpo(id, corpo) : null
    if (normalizado) novos.set(id!, normalizado)
  }
  // Swapped in whole at the end: types absent from the records return to the declared order, and
  // an error on the way leaves the former map in use.
  corpos = novos
}

/** Para ver o papel com uma ordem e uns blocos que ainda não foram salvos. */
export function comCorpoProvisorio<T>(tipo: string, guardado: unknown, montar: () => T): T {
  // Kept so that nested previews restore the outer one. montar must do its work synchronously:
  // whatever it runs after an await no longer sees the preview.
  const anterior = provisorio
  provisorio = { tipo, corpo: normalizarCorpo(tipo, guardado) }
  try {
    return montar()
  } finally {
    provisorio = anterior
  }
}

function blocoLivreEmHtml(bloco: BlocoLivre, vars: Variaveis, assinaturas: DesenharAssinatura): string {
  switch (bloco.tipo) {
    case 'texto': {
      const estilo = `text-align:${ALINHAR[bloco.alinhamento]};${ESTILOS_DO_TEXTO[bloco.estilo]}`
      // Variables are filled in first, so their values go through the same escaping step as the
      // text.
      return `<section class="secao bloco-livre" style="${estilo}">${textoEscapadoEmHtml(preencherVariaveis(bloco.texto, vars))}</section>`
    }
    case 'imagem': {
      const imagem = `<img src="${escaparHtml(bloco.dataUrl)}" alt="" style="width:${bloco.larguraPct}%;max-width:100%"/>`
      const legenda = bloco.legenda
        ? `<div style="font-size:9px;color:#64748b;margin-top:3px">${escaparHtml(bloco.legenda)}</div>`
        : ''
      return `<section class="secao bloco-livre" style="text-align:${ALINHAR[bloco.alinhamento]};break-inside:avoid">${imagem}${legenda}</section>`
    }
    case 'assinatura': {
      const { nome, cargo = null, rubricaDataUrl } = bloco
      return `<div class="bloco-livre" style="margin-top:16px">${assinaturas({ nome, cargo, rubricaDataUrl })}</div>`
    }
    case 'espaco':
      return `<div class="bloco-livre" style="height:${bloco.alturaMm}mm"></div>`
    case 'quebra':
      return '<div class="bloco-livre" style="break-before:page;page-break-before:always"></div>'
  }
}

/** O corpo do papel na ordem que a empresa escolheu para o tipo, ou na declarada. */
export function montarCorpoDoPapel(
  tipo: string,
  secoes: Record<string, string>,
  vars: Variaveis,
  assinaturas: DesenharAssinatura,
): string {
  const declaradas = secoesDeclaradas(tipo).map(secao => secao.id)
  if (!declaradas.length) throw new Error(`O papel "${tipo}" não declara as seções do corpo (src/lib/textosDosPapeis).`)
  // Without this check, a section with an undeclared id would silently be left out of the paper. A
  // declared one that was not supplied just prints nothing.
  const estranha = Object.keys(secoes).find(id => !declaradas.includes(id))
  if (estranha !== undefined) throw new Error(`O papel "${tipo}" montou a seção "${estranha}", que não está declarada.`)
  // A preview for this type wins even when its corpo is null, instead of falling back to the saved
  // layout.
  const corpo = provisorio?.tipo === tipo ? provisorio.corpo : corpos.get(tipo)
  if (!corpo) return declaradas.map(id => secoes[id] ?? '').join('')
  const blocos = new Map(corpo.blocos.map(bloco => [bloco.id, bloco]))
  return corpo.ordem
    .map(id => {
      const bloco = blocos.get(id)
      if (bloco) return blocoLivreEmHtml(bloco, vars, assinaturas)
      return corpo.ocultas.includes(id) ? '' : (secoes[id] ?? '')
    })
    .join('')
}
