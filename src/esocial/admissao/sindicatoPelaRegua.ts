import type { Funcionario } from '@/cadastro/tipos'
import { comOCadastroDoDia } from '@/convencoes/regua/comOCadastroDoDia'
import { type PessoaNaReguaSindical, reguaDaPessoa } from '@/convencoes/regua/reguaDaPessoa'
import type { Dia } from '@/data/calendario/dias'
import { hoje } from '@/data/calendario/fuso'
import { lotacaoAtivaDaPessoa } from '@/escalas/jornada/lotacao'
import { postoPorDia } from '@/escalas/jornada/lotacaoNoPeriodo'
import type { Lotacao } from '@/escalas/tipos'
import type { ParametrosDoDp } from '@/folha/parametros'
import type { SindicatoPelaRegua } from './contrato'

export const postoDaPessoa = (ficha: Funcionario, lotacoes: readonly Lotacao[]): string | undefined =>
  lotacaoAtivaDaPessoa(lotacoes, ficha.id)?.postoId || ficha.postoId

/** O do dia de que o evento fala, ainda que ele se escreva com a pessoa já noutro. */
export const postoNoDiaDoEvento = (ficha: Funcionario, lotacoes: readonly Lotacao[], dia: Dia): string | undefined =>
  postoPorDia(lotacoes, ficha, dia)?.(dia) || postoDaPessoa(ficha, lotacoes)

/** Nulo com a chave dos sindicatos desligada: vale então o da ficha, ou o padrão da empresa. */
export function sindicatoPelaRegua(
  pedido: PessoaNaReguaSindical & { config: ParametrosDoDp },
  dia: Dia,
): SindicatoPelaRegua | null {
  const enquadramento = reguaDaPessoa(comOCadastroDoDia(pedido, dia), hoje().slice(0, 7))?.enquadramento(dia)
  return enquadramento ? { cnpj: enquadramento.cnpjSindCategProf, dtBase: enquadramento.dtBase } : null
}
