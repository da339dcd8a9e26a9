import { postoAtivo } from '@/cadastro/organizacao/situacaoDoPosto'
import { type Dia, somarDias } from '@/data/calendario/dias'
import { diaBr } from '@/data/calendario/textos'
import { agruparPor } from '@/data/empresa/agruparPor'
import { mapaPorId } from '@/data/empresa/mapaPorId'
import { type ComPassado, desdeQuandoVale, naData } from '@/data/passado/passado'
import type { Posto } from '@/escalas/tipos'
import type { Contrato } from '../tipos'
import {
  acabaAntes,
  contratoAteOEncerramento,
  type EncerramentoDeContrato,
  ultimoDiaDeServico,
} from './contratoSituacao'
import type { ContratosEEncerramentos } from './postosQueFecham'
import { diaDeCalendarioOuVazio } from './valorDoMes'

/** O último dia do contrato: vazio no encerrado que não o diz, e nulo no que ainda não tem fim. */
function fimDoContrato(contrato: Contrato, encerramentos: readonly EncerramentoDeContrato[]): Dia | '' | null {
  const fim = diaDeCalendarioOuVazio(contratoAteOEncerramento(contrato, encerramentos).vigenciaFim)
  return fim || (contrato.status === 'Encerrado' ? '' : null)
}

export interface PostoQueContinua {
  posto: Posto
  era: Contrato
  /** O que o põe entre os seus locais, e o dia em que o posto passa a ser dele. */
  contrato: Contrato
  dia: Dia
}

/** Os postos cujo contrato acaba, ou acabou, e que outro do mesmo cliente continua. */
export function postosQueContinuam(postos: readonly Posto[], { contratos, encerramentos }: ContratosEEncerramentos) {
  const porId = mapaPorId(contratos)
  const encerramentosDe = agruparPor(encerramentos, ({ contratoId }) => contratoId)
  const doContrato = ({ id }: Contrato) => encerramentosDe.get(id) ?? []
  return postos.flatMap((posto): PostoQueContinua[] => {
    const era = porId.get(posto.contratoId ?? '')
    const fim = era && fimDoContrato(era, doContrato(era))
    if (!era || typeof fim !== 'string') return []
    const seguintes = contratos.flatMap(contrato => {
      if (contrato === era || !contrato.enderecos?.some(({ postoId }) => postoId === posto.id)) return []
      const inicio = diaDeCalendarioOuVazio(contrato.vigenciaInicio)
      const depoisDoFim = fim && somarDias(fim, 1)
      const dia = [inicio, depoisDoFim].sort().at(-1)!
      const mesmoCliente = naData(contrato, dia).clienteId === naData(posto, dia).clienteId
      return dia && mesmoCliente && !acabaAntes(contrato, doContrato(contrato), dia) ? { contrato, dia } : []
    })
    const [primeiro] = seguintes.sort((a, b) => a.dia.localeCompare(b.dia))
    return primeiro ? [{ posto, era, ...primeiro }] : []
  })
}

/** O serviço também continua no posto que só fechou por o contrato dele acabar, se o novo não deixa um dia de intervalo. */
export function podeContinuarNoPosto(
  posto: Posto & ComPassado,
  encerramentos: readonly EncerramentoDeContrato[],
  inicio: Dia,
): boolean {
  if (postoAtivo(posto)) return true
  const fim = ultimoDiaDeServico(encerramentos.filter(({ contratoId }) => contratoId === posto.contratoId))
  const seguinte = fim && somarDias(fim, 1)
  return !!seguinte && seguinte >= inicio && desdeQuandoVale(posto, 'status') === seguinte
}

function quandoAcaba(fim: Dia, hoje: Dia): string {
  if (!fim) return 'que já se encerrou'
  return `que ${fim < hoje ? 'acabou' : 'acaba'} em ${diaBr(fim)}`
}

/** Os postos de outro contrato que acaba antes de este começar, ou no mês em que começa: pode ser este que os continua. */
export function avisosDosPostosPorTrazer(
  postos: readonly Posto[],
  { id, vigenciaInicio }: { id: string | undefined; vigenciaInicio: Dia },
  { contratos, encerramentos }: ContratosEEncerramentos,
  hoje: Dia,
): string[] {
  const porId = mapaPorId(contratos)
  const encerramentosDe = agruparPor(encerramentos, um => um.contratoId)
  const inicio = vigenciaInicio || hoje
  const comeca = inicio.slice(0, 7)
  const continuaveis = postos.filter(posto => podeContinuarNoPosto(posto, encerramentos, inicio))
  return continuaveis.flatMap(({ nome, contratoId }) => {
    const era = contratoId && contratoId !== id ? porId.get(contratoId) : undefined
    const fim = era && fimDoContrato(era, encerramentosDe.get(era.id) ?? [])
    if (!era || typeof fim !== 'string' || fim.slice(0, 7) > comeca) return []
    return `${nome} é do ${era.numero}, ${quandoAcaba(fim, hoje)}. Se este contrato o continua, traga-o.`
  })
}
