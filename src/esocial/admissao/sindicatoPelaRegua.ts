import type { ParametrosDoDp } from '@/cadastro/parametros'
import type { Funcionario } from '@/cadastro/tipos'
import { comOCadastroDoDia } from '@/convencoes/regua/comOCadastroDoDia'
import type { SindicatoNoEsocial } from '@/convencoes/regua/enquadrarPessoa'
import { type PessoaNaReguaSindical, reguaDaPessoa } from '@/convencoes/regua/reguaDaPessoa'
import { type Dia, somarDias } from '@/data/calendario/dias'
import { hoje } from '@/data/calendario/fuso'
import { lotacaoAtivaDaPessoa } from '@/escalas/jornada/lotacao'
import { postoPorDia } from '@/escalas/jornada/lotacaoNoPeriodo'
import { lotacoesVividas, passagensDaPessoa, SEM_FIM } from '@/escalas/jornada/lotacoesVividas'
import type { Lotacao } from '@/escalas/tipos'
import { diaDaChegada } from './contrato'

export const postoDaPessoa = (ficha: Funcionario, lotacoes: readonly Lotacao[]): string | undefined =>
  lotacaoAtivaDaPessoa(lotacoes, ficha.id)?.postoId || ficha.postoId

/**
 * O do dia de que o evento fala, ainda que ele se escreva com a pessoa já noutro. Enquanto ela espera por outro posto, sem nenhum ou na
 * reserva técnica, é o último em que esteve neste vínculo.
 */
export function postoNoDiaDoEvento(ficha: Funcionario, lotacoes: readonly Lotacao[], dia: Dia): string | undefined {
  const chegada = diaDaChegada(ficha) ?? ''
  const passagens = passagensDaPessoa(lotacoesVividas(lotacoes)).filter(
    ({ lotacao, chegou, fim }) => lotacao.postoId && chegou <= dia && fim > chegada,
  )
  const saiu =
    passagens
      .map(({ fim }) => fim)
      .sort()
      .at(-1) ?? SEM_FIM
  const noPosto = saiu <= dia ? somarDias(saiu, -1) : dia
  return postoPorDia(lotacoes, ficha, noPosto)?.(noPosto) || postoDaPessoa(ficha, lotacoes)
}

/** Nulo com a chave dos sindicatos desligada: vale então o da ficha, ou o padrão da empresa. */
export function sindicatoPelaRegua(
  pedido: PessoaNaReguaSindical & { config: ParametrosDoDp },
  dia: Dia,
): SindicatoNoEsocial | null {
  return reguaDaPessoa(comOCadastroDoDia(pedido, dia), hoje().slice(0, 7))?.noEsocial(dia) ?? null
}
