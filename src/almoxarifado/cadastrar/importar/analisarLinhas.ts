/*
 * Turns the rows of a spreadsheet, with the columns already matched to fields, into import rows
 * that say whether each will be registered or why not. The main function first builds lookups for
 * types, posts and existing assets, then goes through the rows in sheet order, since a repeated
 * serial is recognised by what earlier rows left in a shared set. The judged rows are then counted
 * and totalled into the summary that is returned with them.
 */
import { diaDaCelula } from '@/cadastro/importacao/camposDaPlanilha'
import type { Dia } from '@/data/calendario/dias'
import { agruparPor } from '@/data/empresa/agruparPor'
import { type Celula, centavosDaCelula, textoDaCelula } from '@/data/planilha/celula'
import { paraComparar } from '@/data/texto/basico'
import { ativosComMesmaSerie, normalizarCodigo } from '../../bens/codigos'
import { ehMaterialDeConsumo, normalizarTipo } from '../../bens/nomesDeTipo'
import { lugarAlmoxarifado } from '../../bens/vocabulario'
import type { Ativo, LugarDoBem } from '../../tipos'
import { MAIS_BENS_POR_VEZ } from '../bem/formularioDoBem'
import { type CampoDaImportacao, type ColunaCasada, ehOTotalDaLinha } from './casarColunas'
import { unidadesDaCelula } from './unidadesDaCelula'

export const SITUACOES_DA_LINHA = {
  criar: 'Será cadastrado',
  'sem-tipo': 'Sem tipo',
  'tipo-nao-casado': 'Tipo não reconhecido',
  consumo: 'Material de consumo',
  'duplicada-banco': 'Já está no sistema',
  'duplicada-arquivo': 'Repetido na planilha',
  'quantidade-invalida': 'Quantidade inválida',
} as const
export type SituacaoDaLinha = keyof typeof SITUACOES_DA_LINHA

export interface LinhaDaImportacao {
  /** Na planilha, contando de 1. */
  numero: number
  situacao: SituacaoDaLinha
  motivo: string
  /**
   * Stays 0 on a refused row; from 1 up on an accepted one.
   */
  quantidade: number
  categoria: string
  tipoOficial: boolean
  marca: string
  modelo: string
  serie: string
  imei: string
  codigoAntigo: string
  dataAquisicao: Dia
  garantiaAte: Dia
  /**
   * Per unit on an accepted row, even when the column brought the total of the row; a refused row
   * keeps the amount as read.
   */
  valorCentavos: number
  notaFiscal: string
  observacoes: string
  numeroLinha: string
  operadora: string
  destino: LugarDoBem
  /**
   * False when the place was blank or not recognised and the default was used.
   */
  destinoDaPlanilha: boolean
}

export interface ResumoDaImportacao {
  linhas: number
  /** Os bens que nascem. */
  fichas: number
  numerosNecessarios: number
  porSituacao: Record<SituacaoDaLinha, number>
  /**
   * Units, not rows, that have neither a serial nor an IMEI long enough to compare.
   */
  semComoDeduplicar: number
  aoAlmoxarifado: number
  valorTotalCentavos: number
}

/**
 * Measured after normalizarCodigo. A serial such as "X1" gives no key, so two rows with it are not
 * taken for the same asset.
 */
const MENOR_CHAVE = 4
const chavesDe = ({ serie, imei }: Pick<LinhaDaImportacao, 'serie' | 'imei'>): string[] =>
  [serie, imei].map(normalizarCodigo).filter(chave => chave.length >= MENOR_CHAVE)

export function resumoDaImportacao(linhas: readonly LinhaDaImportacao[]): ResumoDaImportacao {
  const criar = linhas.filter(({ situacao }) => situacao === 'criar')
  // Adds up accepted rows only, so refused ones weigh nothing in money or units.
  const somar = (de: (linha: LinhaDaImportacao) => number): number => criar.reduce((soma, linha) => soma + de(linha), 0)
  const fichas = somar(({ quantidade }) => quantidade)
  const situacoes = Object.keys(SITUACOES_DA_LINHA) as SituacaoDaLinha[]
  return {
    linhas: linhas.length,
    fichas,
    numerosNecessarios: fichas,
    porSituacao: Object.fromEntries(
      situacoes.map(situacao => [situacao, linhas.filter(linha => linha.situacao === situacao).length]),
    ) as Record<SituacaoDaLinha, number>,
    semComoDeduplicar: somar(linha => (chavesDe(linha).length ? 0 : linha.quantidade)),
    aoAlmoxarifado: somar(({ destino, quantidade }) => (destino.tipo === 'almoxarifado' ? quantidade : 0)),
    valorTotalCentavos: somar(({ valorCentavos, quantidade }) => valorCentavos * quantidade),
  }
}

export type OQueFazerComRepetidos = 'pular' | 'criar'

interface PostoDaImportacao {
  id: string
  nome: string
}

interface Pedido {
  linhas: readonly (readonly Celula[])[]
  /** O número de cada linha na planilha; sem isto, a ordem delas. */
  numeros?: readonly number[]
  colunas: readonly Pick<ColunaCasada, 'indice' | 'campo' | 'cabecalho'>[]
  tipos: readonly string[]
  tiposConsumo?: readonly string[] | null
  acervo: readonly Ativo[]
  postos: readonly PostoDaImportacao[]
  destinoPadraoPostoId?: string
  /** O que a pessoa disse que cada tipo da planilha é. */
  casamentoManual?: Readonly<Record<string, string>>
  duplicata?: OQueFazerComRepetidos
}

export interface AnaliseDaImportacao {
  linhas: LinhaDaImportacao[]
  resumo: ResumoDaImportacao
  tiposNaoCasados: { tipo: string; linhas: number }[]
}

const ehAlmoxarifado = (lugar: string): boolean => /^(almoxarifado|almox|estoque|deposito)\b/.test(lugar)
const noPosto = ({ id, nome }: PostoDaImportacao): LugarDoBem => ({ tipo: 'posto', id, nome })

const TEXTOS = [
  ...(['marca', 'modelo', 'serie', 'imei', 'codigoAntigo', 'notaFiscal', 'observacoes'] as const),
  ...(['numeroLinha', 'operadora'] as const),
]

export function analisarLinhas({
  linhas,
  numeros,
  colunas,
  tipos,
  tiposConsumo,
  acervo,
  postos,
  destinoPadraoPostoId,
  casamentoManual = {},
  duplicata = 'pular',
}: Pedido): AnaliseDaImportacao {
  // Ignored columns all share the key 'ignorar', which no lookup asks for. A field with no column
  // falls to index -1 and reads as an empty cell.
  const lugarDoCampo = new Map(colunas.map(({ campo, indice }) => [campo, indice]))
  const valorDaLinha = colunas.some(({ campo, cabecalho }) => campo === 'valor' && ehOTotalDaLinha(cabecalho))
  const oficiais = new Map(tipos.map(nome => [normalizarTipo(nome), nome]))
  // Dois postos com o mesmo nome: nenhum deles é o da planilha.
  const postosPorNome = agruparPor(postos, ({ nome }) => paraComparar(nome))
  const postoPadrao = postos.find(({ id }) => id === destinoPadraoPostoId)
  const acervoPorChave = new Map<string, Ativo[]>()
  for (const ativo of acervo)
    for (const chave of chavesDe({ serie: ativo.serie ?? '', imei: ativo.imei ?? '' }))
      acervoPorChave.set(chave, [...(acervoPorChave.get(chave) ?? []), ativo])
  // Filled row by row while analisar runs, so the first row with a key is kept and later ones are
  // the repeats.
  const vistas = new Set<string>()
  const naoCasados = new Map<string, number>()

  // A name that matches exactly one post comes first, so a post called "Estoque" wins over the
  // warehouse word. Unknown text goes to the default post, or to the warehouse when there is none,
  // and leaves a motivo; a blank cell goes to the same place silently.
  function destinoDe(texto: string): Pick<LinhaDaImportacao, 'destino' | 'destinoDaPlanilha' | 'motivo'> {
    const lugar = paraComparar(texto)
    const [posto, outro] = postosPorNome.get(lugar) ?? []
    if (lugar && posto && !outro) return { destino: noPosto(posto), destinoDaPlanilha: true, motivo: '' }
    if (ehAlmoxarifado(lugar)) return { destino: lugarAlmoxarifado, destinoDaPlanilha: true, motivo: '' }
    const destino = postoPadrao ? noPosto(postoPadrao) : lugarAlmoxarifado
    const onde = postoPadrao ? `Vai para o posto padrão (${postoPadrao.nome})` : 'Entra no almoxarifado'
    return {
      destino,
      destinoDaPlanilha: false,
      motivo: lugar ? `${onde}: "${texto}" não é um posto cadastrado.` : '',
    }
  }

  // The checks run from the type to the quantity to the repeats, and the first that fails decides
  // the situacao.
  function analisar(celulas: readonly Celula[], i: number): LinhaDaImportacao {
    const celula = (campo: CampoDaImportacao): Celula => celulas[lugarDoCampo.get(campo) ?? -1] ?? ''
    const texto = (campo: CampoDaImportacao): string => textoDaCelula(celula(campo)).trim()
    const escrito = texto('categoria')
    // hasOwn keeps a cell that says "constructor" from picking up an inherited property. The key
    // is the trimmed text as written in the sheet.
    const tipo = (Object.hasOwn(casamentoManual, escrito) && casamentoManual[escrito]) || escrito
    const oficial = oficiais.get(normalizarTipo(tipo))
    const lida: LinhaDaImportacao = {
      ...(Object.fromEntries(TEXTOS.map(campo => [campo, texto(campo)])) as Record<(typeof TEXTOS)[number], string>),
      numero: numeros?.[i] ?? i + 1,
      situacao: 'criar',
      quantidade: 0,
      categoria: oficial ?? tipo,
      tipoOficial: !!oficial,
      dataAquisicao: diaDaCelula(texto('dataAquisicao')),
      garantiaAte: diaDaCelula(texto('garantiaAte')),
      valorCentavos: Math.max(0, centavosDaCelula(celula('valor'))),
      ...destinoDe(texto('destino')),
    }
    const recusar = (situacao: SituacaoDaLinha, motivo: string): LinhaDaImportacao => ({ ...lida, situacao, motivo })

    if (!tipo) return recusar('sem-tipo', 'A linha não diz que equipamento é.')
    // Comes before the check for official types: "Saco de lixo" need not be registered as a type,
    // and would otherwise be listed as unmatched.
    if (ehMaterialDeConsumo(tipo, tiposConsumo))
      return recusar(
        'consumo',
        `${tipo} é material de consumo: não tem plaqueta nem ficha. Lance no previsto do posto, marcado como "consumo".`,
      )
    if (!oficial) {
      naoCasados.set(tipo, (naoCasados.get(tipo) ?? 0) + 1)
      return recusar(
        'tipo-nao-casado',
        `"${tipo}" não é um tipo cadastrado. Diga a que tipo ele corresponde (ou cadastre o tipo) — casar por parecença juntaria "Câmera" com "Câmera térmica".`,
      )
    }
    // A blank cell counts as 1; null means the cell does not read as a whole number of units.
    const quantidade = unidadesDaCelula(celula('quantidade'))
    if (quantidade === null)
      return recusar(
        'quantidade-invalida',
        `Não entendi a quantidade "${texto('quantidade')}". Cada ficha é um bem com plaqueta — meia unidade não existe.`,
      )
    if (quantidade > MAIS_BENS_POR_VEZ)
      return recusar(
        'quantidade-invalida',
        `${quantidade} de uma vez parece erro de digitação (o teto é ${MAIS_BENS_POR_VEZ}). Se for mesmo, quebre em linhas.`,
      )
    const chaves = chavesDe(lida)
    if (duplicata === 'pular' && chaves.some(chave => vistas.has(chave)))
      return recusar('duplicada-arquivo', 'Série/IMEI repetido em outra linha desta mesma planilha.')
    // Runs before the search in the inventory, so when two rows bring a serial already registered,
    // the first is duplicada-banco and the second duplicada-arquivo. Rows refused further up leave
    // no key.
    for (const chave of chaves) vistas.add(chave)
    // The keys only narrow down the candidates; ativosComMesmaSerie says whether one is the same
    // asset, and by which field.
    const parecidos = duplicata === 'pular' ? chaves.flatMap(chave => acervoPorChave.get(chave) ?? []) : []
    const [igual] = ativosComMesmaSerie(parecidos, lida)
    if (igual) {
      const qual = igual.campo === 'série' ? 'a mesma série' : 'o mesmo IMEI'
      return recusar('duplicada-banco', `Já existe no sistema, com ${qual} (${igual.ativo.patrimonio}).`)
    }
    // Rounds to whole cents: a total of 100,00 for 3 units gives 3333 each, and the summary then
    // adds up 9999.
    const valorCentavos = valorDaLinha ? Math.round(lida.valorCentavos / quantidade) : lida.valorCentavos
    return { ...lida, quantidade, valorCentavos }
  }

  const analisadas = linhas.map(analisar)
  return {
    linhas: analisadas,
    resumo: resumoDaImportacao(analisadas),
    tiposNaoCasados: Array.from(naoCasados, ([tipo, quantas]) => ({ tipo, linhas: quantas })),
  }
}
