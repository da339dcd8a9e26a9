/*
 * Lays out an asset label in millimetres, with no regard to whether it will be printed or
 * previewed. Space is given out in a fixed order: bars at the bottom, the QR on the left of what
 * remains, and the text in the rest. Each step works with what the earlier ones left, so they
 * cannot be swapped. A label that cannot hold its code is refused with a reason, while text that
 * does not fit is shortened or dropped.
 */
import { noIntervalo } from '@/data/texto/numeros'
import { enderecoDaEtiqueta } from '../bens/codigos'
import type { Ativo } from '../tipos'
import { type Barra, barrasDoCodigo, codigo128 } from './codigo128'
import { encurtarTexto, larguraDoTexto, MM_POR_PONTO, textoParaEtiqueta } from './letras'
import type { FormatoDeEtiqueta } from './modelosDeEtiqueta'
import type { CampoDaEtiqueta, PreferenciasDeEtiqueta } from './preferenciasDeEtiqueta'

export interface OpcoesDaEtiqueta extends Pick<PreferenciasDeEtiqueta, 'campos' | 'conteudo' | 'fraseLivre'> {
  empresa: string
  nomeDoCliente: (id: string) => string | undefined
}

type Peso = 'codigo' | 'forte' | 'normal' | 'fraco'
interface LinhaDaEtiqueta {
  texto: string
  peso: Peso
}

/** Em milímetros, do canto da etiqueta. */
export interface DesenhoDaEtiqueta {
  qr: { x: number; y: number; lado: number; texto: string } | null
  barras: { x: number; y: number; modulo: number; altura: number; lista: Barra[] } | null
  /** `y` é a linha em que as letras se apoiam. */
  textos: { x: number; y: number; pt: number; texto: string; negrito: boolean; fraco: boolean }[]
}

const juntos = (...partes: (string | undefined)[]): string => partes.filter(Boolean).join(' ')

/**
 * A client or lessor without a known name gets a general wording. Any other kind of ownership
 * gives an empty text, and `linhasDaEtiqueta` drops the line.
 */
function deQuemE({ propriedade, clienteProprietarioId, locador }: Ativo, { nomeDoCliente }: OpcoesDaEtiqueta): string {
  if (propriedade === 'cliente') {
    const nome = clienteProprietarioId && nomeDoCliente(clienteProprietarioId)
    return nome ? `Propriedade de ${nome}` : 'Propriedade do cliente'
  }
  if (propriedade !== 'locado') return ''
  return locador ? `Locado de ${locador}` : 'Equipamento locado'
}

/**
 * The base post comes before the current holder, and the holder's name is used only for a post or
 * a warehouse.
 */
const ondeFica = ({ postoBaseNome, posseTipo, posseNome }: Ativo): string =>
  postoBaseNome || ((posseTipo === 'posto' || posseTipo === 'almoxarifado') && posseNome) || ''

const LINHAS: Readonly<
  Record<CampoDaEtiqueta, { peso: Peso; de: (ativo: Ativo, opcoes: OpcoesDaEtiqueta) => string }>
> = {
  tipo: { peso: 'forte', de: ({ categoria }) => categoria },
  modelo: { peso: 'normal', de: ({ marca, modelo }) => juntos(marca, modelo) },
  serie: { peso: 'normal', de: ({ serie, imei }) => (serie ? `Série ${serie}` : imei ? `IMEI ${imei}` : '') },
  posto: { peso: 'normal', de: ondeFica },
  dono: { peso: 'normal', de: deQuemE },
  empresa: { peso: 'fraco', de: (_, { empresa }) => empresa },
}
/**
 * The key order of `LINHAS` is the order on the label, whatever the order in which the fields were
 * chosen. Since the last lines are the first to be lost, it is also their priority.
 */
const ORDEM = Object.keys(LINHAS) as CampoDaEtiqueta[]

export function linhasDaEtiqueta(ativo: Ativo, opcoes: OpcoesDaEtiqueta): LinhaDaEtiqueta[] {
  const escolhidas = ORDEM.filter(campo => opcoes.campos.includes(campo)).map(campo => ({
    texto: LINHAS[campo].de(ativo, opcoes),
    peso: LINHAS[campo].peso,
  }))
  const linhas: LinhaDaEtiqueta[] = [
    { texto: ativo.patrimonio || 'sem número', peso: 'codigo' },
    ...escolhidas,
    { texto: opcoes.fraseLivre, peso: 'fraco' },
  ]
  // Texts are converted before the filter, so a line left empty by the conversion takes no height.
  return linhas.map(linha => ({ ...linha, texto: textoParaEtiqueta(linha.texto) })).filter(({ texto }) => texto)
}

/**
 * Factors over the base size: on a label 30 mm high the base is 5.7 pt, so the number starts at
 * 9.69 pt.
 */
const CORPO: Readonly<Record<Peso, number>> = { codigo: 1.7, forte: 1.1, normal: 1, fraco: 0.88 }
const ENTRELINHA = 1.2
const MENOR_MODULO = 0.19
const MAIOR_MODULO = 0.5
/** Dez módulos em branco de cada lado: sem eles, o leitor não acha o começo. */
const MODULOS_EM_BRANCO = 20
const MENOR_QR = 12
const MAIOR_QR = 45

type Resultado = { desenho: DesenhoDaEtiqueta; motivo: null } | { desenho: null; motivo: string }
const semEtiqueta = (motivo: string): Resultado => ({ desenho: null, motivo })

/** O desenho, ou por que este bem não pode ter esta etiqueta. */
export function desenharEtiqueta(
  ativo: Ativo,
  { largura, altura }: Pick<FormatoDeEtiqueta, 'largura' | 'altura'>,
  opcoes: OpcoesDaEtiqueta,
): Resultado {
  // Takes 7% of the shorter side, held between 1.5 and 4 mm: 50 × 30 gives 2.1.
  const margem = noIntervalo(Math.min(largura, altura) * 0.07, 1.5, 4)
  const dentro = { largura: largura - 2 * margem, altura: altura - 2 * margem }
  const corpo = noIntervalo(altura * 0.19, 5.5, 10)
  // Height still free for the QR and the text. The bars take their part from it.
  let sobra = dentro.altura

  let barras: DesenhoDaEtiqueta['barras'] = null
  if (opcoes.conteudo !== 'qr') {
    // A missing number gives no symbols, hence zero modules, the case refused next.
    const { lista, modulos } = barrasDoCodigo(codigo128(ativo.patrimonio ?? ''))
    if (!modulos) return semEtiqueta('Este bem não tem número de patrimônio para virar código de barras. Use só o QR.')
    // The blank sides count in the division, so they are kept even when the code fills the width.
    // 'PAT-0001' takes 112 modules; on a 50 mm label that is 45.8 / 132, about 0.35 mm each.
    const modulo = Math.min(MAIOR_MODULO, dentro.largura / (modulos + MODULOS_EM_BRANCO))
    if (modulo < MENOR_MODULO)
      return semEtiqueta(
        `O número ${ativo.patrimonio} é comprido demais para o código de barras nesta etiqueta. Use uma mais larga ou só o QR.`,
      )
    // With a QR above, the bars take a smaller share: 27% of 25.8 mm is about 7 mm.
    const alturaDasBarras = noIntervalo(dentro.altura * (opcoes.conteudo === 'ambos' ? 0.27 : 0.42), 6, 18)
    barras = {
      x: (largura - modulos * modulo) / 2,
      y: margem + dentro.altura - alturaDasBarras,
      modulo,
      altura: alturaDasBarras,
      lista,
    }
    // The extra 1 mm keeps the QR and the text clear of the bars.
    sobra = dentro.altura - alturaDasBarras - 1
  }

  let qr: DesenhoDaEtiqueta['qr'] = null
  let esquerda = margem
  if (opcoes.conteudo !== 'barras') {
    // Half the width at most, which leaves room for text at its side. On a 50 × 30 label with both
    // codes: min(17.8, 22.9, 45) = 17.8 mm.
    const lado = Math.min(sobra, dentro.largura / 2, MAIOR_QR)
    if (lado < MENOR_QR)
      return semEtiqueta('Esta etiqueta é pequena demais para o QR. Use uma maior ou só o código de barras.')
    qr = { x: margem, y: margem + (sobra - lado) / 2, lado, texto: enderecoDaEtiqueta(ativo) }
    esquerda += lado + Math.max(1.5, 0.8 * margem)
  }

  const larguraDasLinhas = margem + dentro.largura - esquerda
  const textos: DesenhoDaEtiqueta['textos'] = []
  let bloco = 0
  for (const { texto, peso } of linhasDaEtiqueta(ativo, opcoes)) {
    const negrito = peso === 'codigo' || peso === 'forte'
    let pt = corpo * CORPO[peso]
    // Only the number shrinks, until it fits or is down to about 5 pt. Other lines keep their
    // size, and `encurtarTexto` cuts whatever is still too wide.
    if (peso === 'codigo') while (pt > 5 && larguraDoTexto(texto, pt, negrito) > larguraDasLinhas) pt -= 0.25
    const alturaDaLinha = pt * MM_POR_PONTO * ENTRELINHA
    // The first line stays even if height is short. After it, the first line that does not fit
    // ends the loop, so a less important one does not take its place. The 0.1 mm is slack for
    // rounding.
    if (textos.length && bloco + alturaDaLinha > sobra + 0.1) break
    textos.push({
      x: esquerda,
      y: bloco + pt * MM_POR_PONTO * 0.95,
      pt,
      texto: encurtarTexto(texto, larguraDasLinhas, pt, negrito),
      negrito,
      fraco: peso === 'fraco',
    })
    bloco += alturaDaLinha
  }
  // Line positions were measured from the top of the block. The shift that centres it waits until
  // here, when the total height is known.
  const alto = margem + (sobra - bloco) / 2
  return { desenho: { qr, barras, textos: textos.map(linha => ({ ...linha, y: linha.y + alto })) }, motivo: null }
}
