import type { ValorAnterior } from '@nuvem/comum/anteriores'
import { iguais, valorNoCampo } from '@nuvem/comum/consulta'
import { mudancasOrdenadas } from '@/cadastro/contrato/vigenciaContratual'
import { LEMBRADOS_DO_VINCULO } from '@/cadastro/lembrados'
import type { Funcionario } from '@/cadastro/tipos'
import { type Dia, somarDias } from '@/data/calendario/dias'

const DO_VINCULO = Object.keys(LEMBRADOS_DO_VINCULO)

/** Entre a matriz e uma filial, o que muda é o local de trabalho. */
const estabelecimentos = ({ empresasAnteriores = [] }: Funcionario): ValorAnterior[] =>
  empresasAnteriores
    .filter(({ mesmoEmpregador }) => mesmoEmpregador)
    .map(({ empresaId, ultimoDia }) => ({ campo: 'empresaId', ate: ultimoDia, valor: empresaId }))

const doVinculo = (ficha: Funcionario, campo?: string): readonly ValorAnterior[] =>
  [...(ficha.anteriores ?? []).filter(um => DO_VINCULO.includes(um.campo)), ...estabelecimentos(ficha)].filter(
    um => !campo || um.campo === campo,
  )

const diaSeguinte = ({ ate }: ValorAnterior): Dia => somarDias(ate, 1)

/** Os dias em que começou outro salário, cargo, jornada, vínculo, prazo ou local de trabalho. */
export const diasDeMudanca = (ficha: Funcionario): Dia[] =>
  [
    ...new Set([
      ...mudancasOrdenadas(ficha.vigenciasContratuais).map(({ aPartirDe }) => aPartirDe),
      ...doVinculo(ficha).map(diaSeguinte),
    ]),
  ].sort()

/**
 * Desde que dias a gravação mudou o vínculo ou o prazo, também os da mudança que se desfez; vazio é o dia do que a pessoa
 * sempre foi.
 */
export function viradasMexidas(antes: Funcionario, depois: Funcionario): Dia[] {
  const [velhas, novas] = [doVinculo(antes), doVinculo(depois)]
  const so = (umas: typeof velhas, outras: typeof velhas) => umas.filter(um => !outras.some(outra => iguais(um, outra)))
  const valor = (ficha: Funcionario, campo: string) => valorNoCampo({ id: '', dados: { ...ficha } }, campo) ?? null
  const trocados = DO_VINCULO.filter(campo => !iguais(valor(antes, campo), valor(depois, campo)))
  const desdeQuando = trocados.map(campo => doVinculo(depois, campo).map(diaSeguinte).at(-1) ?? '')
  return [...new Set([...[...so(velhas, novas), ...so(novas, velhas)].map(diaSeguinte), ...desdeQuando])].sort()
}
