import { type Dia, type Mes, mesAnterior } from '@/data/calendario/dias'
import { diaNoFuso } from '@/data/calendario/fuso'
import type { ItemPublicado } from '../moldura/itemPublicado'
import type { ResumoDoPortal } from './servidor/resumo'

export interface EtapaDoMes {
  rotulo: string
  data: Dia | null
  /** O dia é até quando. */
  ePrazo: boolean
  estado: 'feito' | 'agora' | 'futuro'
}

export interface MesDoPagamento {
  competencia: Mes
  etapas: EtapaDoMes[]
}

/** Do ponto pronto ao dinheiro na conta. Nulo quando não há um salário de um mês a caminho. */
export function mesDoPagamento(
  { pessoa, seuMes, proximoPagamento }: Pick<ResumoDoPortal, 'pessoa' | 'seuMes' | 'proximoPagamento'>,
  publicados: readonly ItemPublicado[],
): MesDoPagamento | null {
  if (pessoa.situacao === 'desligada' || seuMes === null || !proximoPagamento) return null
  const doPagamento = proximoPagamento.data.slice(0, 7)
  const espelho = publicados
    .filter(({ tipo, competencia }) => tipo === 'espelho' && competencia)
    .sort((a, b) => (a.competencia! < b.competencia! ? 1 : -1))[0]
  const competencia = espelho?.competencia
  if (!competencia || (competencia !== doPagamento && competencia !== mesAnterior(doPagamento))) return null
  const contracheque = publicados.find(item => item.tipo === 'contracheque' && item.competencia === competencia)
  const confirmou = espelho.situacao === 'respondido' || !espelho.pedeResposta
  // O dia de um papel publicado de novo muito depois não conta a história deste mês.
  const doMes = (instante: string | null): Dia | null => {
    const dia = instante ? diaNoFuso(instante) : ''
    return dia >= `${competencia}-01` && dia <= proximoPagamento.data ? dia : null
  }
  return {
    competencia,
    etapas: [
      { rotulo: 'Ponto pronto', data: doMes(espelho.publicadoEm), ePrazo: false, estado: 'feito' },
      {
        rotulo: 'Você confere',
        data: confirmou ? doMes(espelho.respondidoEm) : null,
        ePrazo: false,
        estado: confirmou ? 'feito' : 'agora',
      },
      {
        // Em quatro colunas num telefone, a palavra inteira não cabe na sua: quebra-se no hífen que só então se vê.
        rotulo: 'Contra\u00adcheque',
        data: contracheque ? doMes(contracheque.publicadoEm) : null,
        ePrazo: false,
        estado: contracheque ? 'feito' : confirmou ? 'agora' : 'futuro',
      },
      {
        rotulo: 'Pagamento',
        data: proximoPagamento.data,
        ePrazo: true,
        estado: contracheque && confirmou ? 'agora' : 'futuro',
      },
    ],
  }
}
