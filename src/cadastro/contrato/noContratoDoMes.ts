import type { NoDia } from '@nuvem/comum/colecoes'
import { type Dia, ehDiaIso, ehMes, type Mes, ultimoDiaDoMes } from '@/data/calendario/dias'
import { diaDeReferencia } from '@/data/calendario/periodoDeApuracao'
import { naData } from '@/data/passado/passado'
import type { Funcionario } from '../tipos'
import { ehEmpregado } from '../vinculo'
import { naEmpresaDoMes } from './empresaDeOrigem'
import { termoAtual } from './termos'
import { valorNaData } from './vigenciaContratual'

type ComContratos = Partial<
  Pick<
    Funcionario,
    | 'admissao'
    | 'desligamentoEm'
    | 'matricula'
    | 'rescisaoId'
    | 'esocial'
    | 'contratosAnteriores'
    | 'vinculo'
    | 'tipoJornada'
    | 'empresaId'
    | 'empresasAnteriores'
    | 'anteriores'
    | 'cargo'
    | 'salarioCentavos'
    | 'vigenciasContratuais'
  >
>

/** Nenhum contrato começa no mês em que o outro acabou. */
function noContrato<F extends ComContratos>(ficha: F, mes: Mes): F {
  const { contratosAnteriores, ...atual } = ficha
  if (!contratosAnteriores?.length) return ficha
  const anterior = contratosAnteriores.findLast(({ admissao }) => admissao.slice(0, 7) <= mes)
  if (!anterior || (ficha.admissao ?? '').slice(0, 7) <= mes) return atual as F
  const { matriculaNoEsocial, ...contrato } = anterior
  return { ...atual, rescisaoId: '', ...contrato, esocial: { ...atual.esocial, matriculaNoEsocial } } as unknown as F
}

/** Quem deixou de ser empregado no meio do mês ainda o é para a folha e o governo: vale o último dia em que foi. */
function comoEmpregado<F extends ComContratos>(ficha: F, mes: Mes, ultimoDia: Dia): F {
  const noFim = naData(ficha, ultimoDia)
  const virada = ficha.anteriores?.findLast(
    ({ campo, ate }) => campo === 'vinculo' && ate >= `${mes}-01` && ate < ultimoDia && ehEmpregado(naData(ficha, ate)),
  )
  return virada && !ehEmpregado(noFim) ? naData(ficha, virada.ate) : noFim
}

function comOCargoDoMes<F extends ComContratos>(ficha: F, mes: Mes): F {
  const cargo = valorNaData(ficha, 'cargo', diaDeReferencia(mes))
  return cargo === termoAtual(ficha, 'cargo') ? ficha : { ...ficha, cargo }
}

/**
 * A ficha como era no fim do mês, ou no do contrato que nele acabou: a empresa, o cargo, o vínculo, os adicionais e os
 * benefícios de então, e, de quem foi readmitido, o contrato desse mês. As mudanças datadas do salário, do cargo e da
 * jornada continuam nela, para quem divide o mês.
 */
export function noContratoDoMes<F extends ComContratos>(ficha: F, mes: Mes): NoDia<F> {
  const contrato = noContrato(ficha, mes)
  if (!ehMes(mes)) return contrato
  const ultimo = ultimoDiaDoMes(mes)
  const { desligamentoEm } = contrato
  const saiuAntes = ehDiaIso(desligamentoEm) && desligamentoEm < ultimo
  return comOCargoDoMes(naEmpresaDoMes(comoEmpregado(contrato, mes, saiuAntes ? desligamentoEm : ultimo), mes), mes)
}
