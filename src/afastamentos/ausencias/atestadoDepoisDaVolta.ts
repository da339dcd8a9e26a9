import { codigoDeAfastamentoDoMotivo } from '@/cadastro/esocial/codigosDeAfastamento'
import type { Dia } from '@/data/calendario/dias'
import { type Ausencia, temFaixaDeHorario } from '@/escalas/jornada/ausenciasPorDia'
import { afastamentoPeloInss } from '@/escalas/jornada/escalaZerada'
import type { PeriodoZerado } from '@/escalas/tipos'
import { type Ator, atorPode } from '@/sessao/permissoes/ator'
import { podeLerSaude } from '../atestado'
import { agruparAusencias, type PeriodoDeAusencia } from './agruparAusencias'

/** Os mesmos que excluem um atestado na ficha. */
export const podeEncurtarAtestado = (quem: Ator | null): boolean =>
  !!quem && podeLerSaude(quem.role, quem.papeisExtras, quem.isSuperAdmin) && atorPode(quem, 'excluir')

/** Quem não lê os motivos só sabe que a ausência abona. */
const ehAtestado = (ausencia: Ausencia): boolean =>
  ausencia.aprovacao !== 'recusada' &&
  !temFaixaDeHorario(ausencia) &&
  (ausencia.motivo ? !!codigoDeAfastamentoDoMotivo(ausencia.motivo) : ausencia.status === 'Atestado')

const ultimoDia = ({ data, dataFim }: Ausencia): Dia => (dataFim && dataFim > data ? dataFim : data)

export interface DiasDepoisDaVolta {
  volta: Dia
  ate: Dia
  /** Os dias que saem, e os registros de muitos dias que só se encurtam. */
  saem: Ausencia[]
  encurtam: Ausencia[]
}

/**
 * O atestado escreve-se inteiro, e o INSS dá alta antes: dos que já corriam no afastamento, os dias em que a pessoa afinal trabalha. O
 * que começa no dia da volta, ou depois, é outro.
 */
export function atestadoDepoisDaVolta(
  { inicio, motivo }: Pick<PeriodoZerado, 'inicio' | 'motivo'>,
  volta: Dia,
  ausencias: readonly Ausencia[],
): DiasDepoisDaVolta | null {
  if (!afastamentoPeloInss(motivo) || volta <= inicio) return null
  const passam = agruparAusencias(ausencias.filter(ehAtestado))
    .map(({ itens }) => itens)
    .filter(([primeiro]) => primeiro!.data < volta)
    .flat()
    .filter(dia => ultimoDia(dia) >= volta)
  const ate = passam.map(ultimoDia).sort().at(-1)
  if (!ate) return null
  return {
    volta,
    ate,
    saem: passam.filter(({ data }) => data >= volta),
    encurtam: passam.filter(({ data }) => data < volta),
  }
}

/** O atestado que começa depois da volta, em dias que o afastamento tinha: pode ser a prorrogação que já não se gozou, ou outra doença. */
export const outroAtestadoDepoisDaVolta = (
  { fim, motivo }: Pick<PeriodoZerado, 'fim' | 'motivo'>,
  volta: Dia,
  ausencias: readonly Ausencia[],
): PeriodoDeAusencia | undefined =>
  afastamentoPeloInss(motivo)
    ? agruparAusencias(ausencias.filter(ehAtestado)).find(({ de }) => de >= volta && (!fim || de <= fim))
    : undefined
