/*
 * Turns stock movement lines into a net consumption report: what left or was lost, minus what came
 * back in good condition, grouped by posto, cliente, pessoa, setor or item. Lines are filtered
 * first, then somarPorGrupo folds them into one accumulator per group, or per group and item when
 * detail is asked for. The search runs on those finished rows, so the totals, the document count
 * and the summary cover just what the search kept. Values reach the columns and the summary only
 * when veValores is set.
 */
import { compararTexto } from '@/data/texto/basico'
import { ehDevolucaoBoa, ehSaidaOuPerda, type LinhaDoRelatorioDoAlmox } from '../../dados/linhasDoRelatorio'
import { dinheiroDoAlmox } from '../../itens/textosDoItem'
import { emMilesimos, formatarQuantidade } from '../../saldos/quantidades'
import { rotuloDaCategoria } from '../../saldos/vocabulario'
import { colunaComApoio, colunaDeDinheiro, colunaDeQuantidade, colunaDoItem } from '../colunas'
import type {
  Agrupamento,
  ColunaDoRelatorio,
  DadosDosRelatorios,
  RecorteDoRelatorio,
  ResultadoDoRelatorio,
} from '../modelo'
import { conta, linhasDoRecorte, procurar, somaDeQuantidades } from './comum'

export const AGRUPAMENTOS: Readonly<Record<Agrupamento, { rotulo: string; plural: string }>> = {
  posto: { rotulo: 'Posto', plural: 'Postos' },
  cliente: { rotulo: 'Cliente', plural: 'Clientes' },
  pessoa: { rotulo: 'Pessoa', plural: 'Pessoas' },
  setor: { rotulo: 'Setor interno', plural: 'Setores internos' },
  item: { rotulo: 'Item', plural: 'Itens' },
}

type Grupo = readonly [chave: string, nome: string, apoio: string]

/**
 * Each entry gives the row key, its name and a supporting text. Lines lacking the id share the key
 * '~', so they collapse into one catch-all row instead of dropping out of the totals. Setor is
 * keyed by its name, so two spellings make two rows.
 */
const GRUPO_DA_LINHA: Readonly<Record<Agrupamento, (linha: LinhaDoRelatorioDoAlmox) => Grupo>> = {
  posto: l =>
    l.postoId ? [l.postoId, l.postoNome, l.clienteNome] : ['~', 'Sem posto', 'setor interno ou sem destino'],
  cliente: l =>
    l.clienteId ? [l.clienteId, l.clienteNome, ''] : ['~', 'Sem cliente', 'setor interno ou pessoa sem posto'],
  pessoa: l =>
    l.pessoaId
      ? [l.pessoaId, l.destinoNome || 'Pessoa', l.postoNome]
      : ['~', 'Não foi para uma pessoa', 'posto ou setor'],
  setor: l => (l.setorNome ? [l.setorNome, l.setorNome, ''] : ['~', 'Fora de setor interno', 'posto ou pessoa']),
  item: l => [l.itemId, l.itemNome, rotuloDaCategoria(l.categoria)],
}

interface LinhaDoConsumo {
  chave: string
  grupo: string
  apoio: string
  itemId: string
  itemNome: string
  unidade: string
  /**
   * A set, because one document may bring several lines to the same row and must count once.
   */
  documentos: Set<string>
  saiu: number
  valorSaiu: number
  voltou: number
  valorVoltou: number
  semCusto: number
}

/**
 * Negative when more came back than went out among the lines summed.
 */
const liquido = ({ saiu, voltou }: LinhaDoConsumo): number => emMilesimos(saiu - voltou)
const valorLiquido = ({ valorSaiu, valorVoltou }: LinhaDoConsumo): number => valorSaiu - valorVoltou

function somarPorGrupo(
  linhas: readonly LinhaDoRelatorioDoAlmox[],
  agrupar: Agrupamento,
  porItem: boolean,
): LinhaDoConsumo[] {
  const somas = new Map<string, LinhaDoConsumo>()
  for (const linha of linhas) {
    const [doGrupo, grupo, apoio] = GRUPO_DA_LINHA[agrupar](linha)
    // With detail, item i1 sent to postos p1 and p2 gives keys 'p1|i1' and 'p2|i1', hence two
    // rows; without it, all the items of p1 add up under 'p1'.
    const chave = porItem ? `${doGrupo}|${linha.itemId}` : doGrupo
    // Names, item and unit come from the line that opens the row. Without detail the item fields
    // may describe just one of several items summed, so consumo shows them only when a row holds a
    // single item.
    const soma = somas.get(chave) ?? {
      chave,
      grupo,
      apoio,
      itemId: linha.itemId,
      itemNome: linha.itemNome,
      unidade: linha.unidade,
      documentos: new Set(),
      saiu: 0,
      valorSaiu: 0,
      voltou: 0,
      valorVoltou: 0,
      semCusto: 0,
    }
    somas.set(chave, soma)
    soma.documentos.add(linha.documentoId)
    soma.semCusto += Number(linha.valorCentavos === null)
    // The caller has already dropped everything except exits, losses and good returns, so the else
    // branch can only be a return. Any other kind let through would be subtracted from
    // consumption.
    if (ehSaidaOuPerda(linha)) {
      // In floating point 0.1 + 0.2 is 0.30000000000000004, so the sum goes through emMilesimos at
      // each step and not just at the end.
      soma.saiu = emMilesimos(soma.saiu + linha.quantidade)
      soma.valorSaiu += linha.valorCentavos ?? 0
    } else {
      soma.voltou = emMilesimos(soma.voltou + linha.quantidade)
      soma.valorVoltou += linha.valorCentavos ?? 0
    }
  }
  return [...somas.values()]
}

export function consumo(recorte: RecorteDoRelatorio, dados: DadosDosRelatorios): ResultadoDoRelatorio<LinhaDoConsumo> {
  const { agrupar, busca } = recorte
  const { itensPorId, veValores } = dados
  const detalhado = recorte.detalhar && agrupar !== 'item'
  // True when each row holds one item, and so one unit: the unit can then go beside the quantity,
  // and the quantity columns carry no total.
  const comparaveis = detalhado || agrupar === 'item'
  const movidas = linhasDoRecorte(dados, recorte).filter(linha => ehSaidaOuPerda(linha) || ehDevolucaoBoa(linha))
  // Without access to values, the ranking falls back to net quantity.
  const maior = veValores ? valorLiquido : liquido
  const linhas = procurar(
    somarPorGrupo(movidas, agrupar, detalhado),
    busca,
    ({ grupo }) => grupo,
    ({ itemNome, apoio }) => (detalhado ? itemNome : apoio),
  ).toSorted((a, b) => maior(b) - maior(a) || compararTexto(a.grupo, b.grupo))

  // Rows can share a document, so the sets are merged rather than their sizes added: {d1, d2} and
  // {d2, d3} show 2 and 2 but total 3.
  const documentos = new Set(linhas.flatMap(linha => [...linha.documentos])).size
  const totais = {
    saiu: somaDeQuantidades(linhas.map(({ saiu }) => saiu)),
    voltou: somaDeQuantidades(linhas.map(({ voltou }) => voltou)),
    liquido: somaDeQuantidades(linhas.map(liquido)),
    valor: linhas.reduce((soma, linha) => soma + valorLiquido(linha), 0),
    semCusto: linhas.reduce((soma, { semCusto }) => soma + semCusto, 0),
  }
  const { rotulo, plural } = AGRUPAMENTOS[agrupar]
  // Somar peças com litros não dá um total, mas ajuda a comparar um posto com outro.
  const total = (quanto: number) => (comparaveis ? undefined : formatarQuantidade(quanto))
  const unidade = comparaveis ? (linha: LinhaDoConsumo) => linha.unidade : undefined
  const colunas: (ColunaDoRelatorio<LinhaDoConsumo> | false)[] = [
    agrupar === 'item'
      ? colunaDoItem(({ itemId, grupo, apoio }) => ({ nome: grupo, item: itensPorId.get(itemId), apoio }))
      : colunaComApoio(
          'grupo',
          rotulo,
          ({ grupo }) => grupo,
          ({ apoio }) => apoio,
        ),
    detalhado && colunaDoItem(({ itemId, itemNome }) => ({ nome: itemNome, item: itensPorId.get(itemId) })),
    colunaDeQuantidade('documentos', 'Documentos', {
      valor: linha => linha.documentos.size,
      total: formatarQuantidade(documentos),
    }),
    colunaDeQuantidade('saiu', 'Saiu', { valor: ({ saiu }) => saiu, unidade, total: total(totais.saiu) }),
    colunaDeQuantidade('voltou', 'Voltou (bom estado)', { valor: ({ voltou }) => voltou, total: total(totais.voltou) }),
    colunaDeQuantidade('liquido', 'Consumo líquido', { valor: liquido, unidade, total: total(totais.liquido) }),
    veValores && colunaDeDinheiro('valor', 'Valor líquido', valorLiquido, totais.valor),
  ]
  return {
    linhas,
    colunas: colunas.filter(coluna => coluna !== false),
    chave: ({ chave }) => chave,
    resumo: [
      { rotulo: plural, valor: formatarQuantidade(new Set(linhas.map(({ grupo }) => grupo)).size) },
      { rotulo: 'Documentos', valor: formatarQuantidade(documentos) },
      { rotulo: 'Consumo líquido (unidades)', valor: formatarQuantidade(totais.liquido) },
      ...(veValores ? [{ rotulo: 'Valor líquido', valor: dinheiroDoAlmox(totais.valor) }] : []),
    ],
    notas: [
      'Consumo líquido = saídas + perdas − devoluções em bom estado. O valor usa o custo médio gravado na hora da saída; a devolução, o custo médio de hoje.',
      ...(comparaveis
        ? []
        : [
            'Sem o detalhe por item, as quantidades somam unidades diferentes (peça, par, litro) — use para comparar, não para conferir. Marque "Detalhar por item" para o número exato.',
          ]),
      ...(totais.semCusto
        ? [
            `${conta(totais.semCusto, 'linha não tem', 'linhas não têm')} custo registrado (item que nunca teve entrada com custo) e não ${totais.semCusto === 1 ? 'entra' : 'entram'} no valor.`,
          ]
        : []),
    ],
    vazio: 'Nenhuma saída no período e no recorte escolhidos.',
  }
}
