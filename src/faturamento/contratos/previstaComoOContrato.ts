import type { BaseParaCalculo } from '@/data/base/linhas'
import type { Dia } from '@/data/calendario/dias'
import { faturaPrevista } from '@/data/empresa/faturas'
import type { ComPassado } from '@/data/passado/passado'
import { brutoDaFatura, recebimentosDaFatura } from '../fatura/dinheiroDaFatura'
import { comoLista } from '../fatura/leitura'
import { retencoesDoContrato } from '../retencoes/calcularRetencoes'
import { comDeducoesDoMes, lerDeducoesDaNota } from '../retencoes/deducoes'
import type { Contrato, Fatura } from '../tipos'
import { contratoNoMes } from './contratoNoMes'
import { valorDoMesDoContrato } from './valorDoMes'

const PARTES = ['clienteId', 'empresaId'] as const

/** O que a prevista copia do contrato, e nele pode mudar antes de ela se emitir. */
export const DO_CONTRATO = ['valorMensalCentavos', 'reajustes', ...PARTES] as const

interface Mudanca {
  /** Como está agora, já passado por `contratoAteOEncerramento`. */
  contrato: Contrato
  era: Pick<Contrato, (typeof DO_CONTRATO)[number]> & ComPassado
  /** O dia em que mudou. */
  em: Dia
}

/** Uma correção chega a todas; se o contrato passou mesmo a outro, as dos meses de antes continuam de quem o tinha. */
function partesNovas(prevista: Fatura, { contrato, era }: Mudanca): Partial<Fatura> {
  const antes = contratoNoMes(era, prevista.competencia)
  const agora = contratoNoMes(contrato, prevista.competencia)
  return Object.fromEntries(
    PARTES.filter(parte => agora[parte] && agora[parte] !== antes[parte] && prevista[parte] === antes[parte]).map(
      parte => [parte, agora[parte]],
    ),
  )
}

/**
 * O reajuste diz desde quando vale; um valor corrigido à mão vale do mês em que se corrige, e o que se deve dos outros não
 * muda. A prevista com outro valor foi alguém que o pôs.
 */
function valorNovo(prevista: Fatura, { contrato, era, em }: Mudanca, base?: BaseParaCalculo): Partial<Fatura> {
  const { competencia = '', dataVencimento, origem, adicional, medicaoId } = prevista
  const reajustado = comoLista(contrato.reajustes).length > comoLista(era.reajustes).length
  const segue = reajustado ? !medicaoId : origem === 'recorrencia' && competencia >= em.slice(0, 7)
  if (!segue || adicional) return {}
  const antes = valorDoMesDoContrato({ ...contrato, ...era }, competencia)
  const { valorCentavos, proRata, reajusteAplicado } = valorDoMesDoContrato(contrato, competencia)
  if (valorCentavos <= 0 || valorCentavos === antes.valorCentavos) return {}
  if (brutoDaFatura(prevista) !== antes.valorCentavos) return {}
  const datas = { emissao: em, ...(dataVencimento && { vencimento: dataVencimento }) }
  const deducoes = lerDeducoesDaNota(prevista.deducoesInss)
  const comAsDoMes = deducoes && comDeducoesDoMes(contrato, deducoes)
  const { gravadas } = retencoesDoContrato(valorCentavos, comAsDoMes ?? contrato, datas, base)
  return { valorCentavos, proRata, reajusteAplicado, retencoes: gravadas ?? undefined }
}

/** O que muda numa fatura por emitir quando o contrato dela muda; nulo quando ela fica como está. */
export function previstaComoOContrato(
  prevista: Fatura,
  mudanca: Mudanca,
  base?: BaseParaCalculo,
): Partial<Fatura> | null {
  if (!faturaPrevista(prevista) || prevista.agrupamento || recebimentosDaFatura(prevista).length) return null
  const campos = { ...partesNovas(prevista, mudanca), ...valorNovo(prevista, mudanca, base) }
  return Object.keys(campos).length ? campos : null
}
