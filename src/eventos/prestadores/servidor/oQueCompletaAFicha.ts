import type { Prestador } from '@/cadastro/prestador'

/** Os de um grupo valem juntos: o número de uma carteira com a validade de outra não é de ninguém. */
const GRUPOS: readonly (readonly (keyof Prestador)[])[] = [
  ['cpf'],
  ['telefone'],
  ['email'],
  ['dataNascimento'],
  ['endereco'],
  ['cnvNumero', 'cnvValidade'],
  ['reciclagemValidade'],
  ['consentimentoEm'],
  ['diariaPadraoCentavos'],
  ['observacoes'],
]

/** O que falta na ficha que fica e as que saem têm: sem isso, o CPF de uma pessoa sumiria com a ficha repetida. */
export function oQueCompletaAFicha(fica: Prestador, saem: readonly Prestador[]): Partial<Prestador> {
  // Quem foi bloqueado e se cadastrou outra vez continua bloqueado.
  const bloqueada = saem.find(({ status }) => status === 'Bloqueado')
  // Na ficha feita às pressas, na porta, a função é a mesma para todos.
  const delas = saem.flatMap(({ provisorio, funcoes = [] }) => (provisorio ? [] : funcoes))
  const funcoes = new Set([...(fica.funcoes ?? []), ...delas])
  const extras = Object.assign({}, ...saem.map(p => p.camposExtras), fica.camposExtras)
  return {
    ...Object.fromEntries(
      GRUPOS.filter(grupo => !grupo.some(campo => fica[campo])).flatMap(grupo => {
        const tem = saem.find(p => grupo.some(campo => p[campo]))
        return tem ? grupo.flatMap(campo => (tem[campo] ? [[campo, tem[campo]]] : [])) : []
      }),
    ),
    ...(funcoes.size > (fica.funcoes?.length ?? 0) && { funcoes: [...funcoes] }),
    ...(Object.keys(extras).length > 0 && { camposExtras: extras }),
    ...(bloqueada &&
      fica.status !== 'Bloqueado' && { status: 'Bloqueado', motivoBloqueio: bloqueada.motivoBloqueio ?? '' }),
  }
}
