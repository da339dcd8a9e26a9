import type { Dia } from '@/data/calendario/dias'
import { seNaoVeio } from '@/data/leituras/recebeTudo'
import { consumosPorDia, type LinhaDeConsumo } from '../saldos/consumo'
import { diaEmQueFoi, documentoVale, quandoFoi } from '../saldos/documentosQueValem'
import { quantidadeDaLinha } from '../saldos/quantidades'
import type {
  CategoriaDoAlmox,
  CondicaoDaDevolucao,
  DestinoDoAlmoxarifado,
  DocumentoDoAlmoxarifado,
  ItemDoAlmoxarifado,
  LinhaDoDocumento,
  NaturezaDoItem,
  SaldoDoAlmoxarifado,
  TipoDeMovimentoDoAlmoxarifado,
} from '../tiposDoMaterial'
import type { Lugares } from './useLugaresDoAlmox'

/** O consumo de um item se mede nos últimos 90 dias. */
export const DIAS_DE_CONSUMO = 90

/** Uma linha de um documento, com tudo o que os relatórios e os gráficos somam. */
export interface LinhaDoRelatorioDoAlmox {
  documentoId: string
  numero: string
  tipo: TipoDeMovimentoDoAlmoxarifado
  quando: string
  dia: Dia
  localId: string
  localNome: string
  itemId: string
  itemNome: string
  categoria: CategoriaDoAlmox
  natureza: NaturezaDoItem
  tamanho: string | null
  unidade: string
  /** Sem sinal. */
  quantidade: number
  /** −1 só num ajuste do que faltou. */
  sinal: 1 | -1
  custoCentavos: number | null
  valorCentavos: number | null
  destinoTipo: DestinoDoAlmoxarifado['tipo'] | 'nenhum'
  /** O id da pessoa ou do posto, ou "setor:" e o nome dele. */
  destinoId: string
  destinoNome: string
  pessoaId: string
  /** O posto que recebeu, ou aquele em que a pessoa trabalhava. */
  postoId: string
  postoNome: string
  clienteId: string
  clienteNome: string
  setorNome: string
  estado: CondicaoDaDevolucao | null
  lote: string
  validadeLote: string
  devolverAte: string
  porNome: string
  fornecedorNome: string
}

export interface FiltroDoRelatorio {
  localId: string
  categoria: string
  postoId: string
  clienteId: string
}

type NomesDosLugares = Pick<Lugares, 'postoPorId' | 'clientePorId'>

export interface ParaAsLinhas {
  lugares: NomesDosLugares
  itensPorId: ReadonlyMap<string, ItemDoAlmoxarifado>
  saldos: ReadonlyMap<string, SaldoDoAlmoxarifado>
}

interface OndeFoi {
  postoId: string
  postoNome: string
  clienteId: string
  clienteNome: string
}

/**
 * Os nomes de hoje do posto e do cliente; do que se apagou, os do documento. O cliente é o que o posto tinha quando o
 * material mudou de mãos: o gasto não passa para o seguinte.
 */
export function lugarDoDestino(
  destino: DestinoDoAlmoxarifado | null | undefined,
  { postoPorId, clientePorId }: NomesDosLugares,
): OndeFoi {
  if (!destino || destino.tipo === 'setor') return { postoId: '', postoNome: '', clienteId: '', clienteNome: '' }
  const doPosto = destino.tipo === 'posto'
  const postoId = destino.postoId ?? ''
  const posto = postoPorId.get(postoId)
  const clienteId = destino.clienteId || (postoId && posto?.clienteId) || ''
  const nomeGuardado = doPosto ? destino.nome : destino.postoNome
  const clienteGuardado = doPosto ? destino.clienteNome : ''
  return {
    postoId,
    postoNome: postoId && (posto?.nome || nomeGuardado || seNaoVeio('postos', 'Posto removido')),
    clienteId,
    clienteNome: clienteId && (clientePorId.get(clienteId)?.nome || clienteGuardado || 'Cliente não cadastrado'),
  }
}

const idDoDestino = (destino: DestinoDoAlmoxarifado | null | undefined): string => {
  if (!destino) return ''
  if (destino.tipo === 'setor') return `setor:${destino.nome}`
  return destino.tipo === 'pessoa' ? destino.funcionarioId : destino.postoId
}

const inteiroGuardado = (custo: number | null | undefined): number | null =>
  Number.isInteger(custo) ? (custo as number) : null

function custoDaLinha(
  tipo: TipoDeMovimentoDoAlmoxarifado,
  linha: LinhaDoDocumento,
  saldo: SaldoDoAlmoxarifado | undefined,
): number | null {
  if (tipo === 'entrada') return inteiroGuardado(linha.custoUnitarioCentavos)
  // O que volta vale o que o item custa hoje.
  return inteiroGuardado(tipo === 'devolucao' ? saldo?.custoMedioCentavos : linha.custoMedioCentavos)
}

function linhasDe(
  documento: DocumentoDoAlmoxarifado,
  { lugares, itensPorId, saldos }: ParaAsLinhas,
): LinhaDoRelatorioDoAlmox[] {
  const { id, numero, tipo, localId, destino } = documento
  const doDocumento = {
    documentoId: id,
    numero,
    tipo,
    quando: quandoFoi(documento),
    dia: diaEmQueFoi(documento),
    localId,
    localNome: documento.localNome ?? '',
    destinoTipo: destino?.tipo ?? ('nenhum' as const),
    destinoId: idDoDestino(destino),
    destinoNome: destino?.nome ?? '',
    pessoaId: destino?.tipo === 'pessoa' ? destino.funcionarioId : '',
    setorNome: destino?.tipo === 'setor' ? destino.nome : '',
    ...lugarDoDestino(destino, lugares),
    porNome: documento.criadoPor?.nome ?? '',
    fornecedorNome: documento.fornecedorNome ?? '',
  }
  return documento.linhas.flatMap(linha => {
    const quantidade = quantidadeDaLinha(linha)
    if (!quantidade) return []
    const item = itensPorId.get(linha.itemId)
    const custoCentavos = custoDaLinha(tipo, linha, saldos.get(linha.itemId))
    return {
      ...doDocumento,
      itemId: linha.itemId,
      itemNome: item?.nome || linha.nome || seNaoVeio('almox_itens', 'Item removido'),
      categoria: item?.categoria ?? linha.categoria ?? 'outros',
      natureza: item?.natureza ?? linha.natureza ?? 'consumo',
      tamanho: linha.tamanho || null,
      unidade: linha.unidade || item?.unidade || 'un',
      quantidade,
      sinal: linha.quantidade < 0 ? -1 : 1,
      custoCentavos,
      valorCentavos: custoCentavos === null ? null : Math.round(quantidade * custoCentavos),
      estado: linha.estado ?? null,
      lote: linha.lote ?? '',
      validadeLote: linha.validadeLote ?? '',
      devolverAte: linha.devolverAte ?? '',
    }
  })
}

/** Os documentos, linha a linha; os estornados e os estornos deles não contam. */
export const linhasDoRelatorio = (
  documentos: readonly DocumentoDoAlmoxarifado[],
  com: ParaAsLinhas,
): LinhaDoRelatorioDoAlmox[] => documentos.filter(documentoVale).flatMap(documento => linhasDe(documento, com))

/** O campo vazio não filtra. */
export const passaNoFiltro = (
  linha: Pick<LinhaDoRelatorioDoAlmox, keyof FiltroDoRelatorio>,
  { localId, categoria, postoId, clienteId }: FiltroDoRelatorio,
): boolean =>
  (!localId || linha.localId === localId) &&
  (!categoria || linha.categoria === categoria) &&
  (!postoId || linha.postoId === postoId) &&
  (!clienteId || linha.clienteId === clienteId)

export const ehSaidaOuPerda = ({ tipo }: Pick<LinhaDoRelatorioDoAlmox, 'tipo'>): boolean =>
  tipo === 'saida' || tipo === 'perda'

export const ehDevolucaoBoa = ({ tipo, estado }: Pick<LinhaDoRelatorioDoAlmox, 'tipo' | 'estado'>): boolean =>
  tipo === 'devolucao' && (estado ?? 'bom') === 'bom'

/** O que saiu, na forma que as regras de consumo leem. */
export const linhasDeConsumo = (linhas: readonly LinhaDoRelatorioDoAlmox[]): LinhaDeConsumo[] =>
  linhas.filter(ehSaidaOuPerda).map(({ itemId, tipo, quantidade, quando, custoCentavos }) => ({
    itemId,
    tipo,
    delta: -quantidade,
    quando,
    custoUnitarioCentavos: custoCentavos,
  }))

/** O que sai por dia de cada item; não traz o que não saiu. */
export const consumoPorItem = (linhas: readonly LinhaDoRelatorioDoAlmox[], hoje: Dia): Map<string, number> =>
  consumosPorDia(linhasDeConsumo(linhas), hoje, DIAS_DE_CONSUMO)
