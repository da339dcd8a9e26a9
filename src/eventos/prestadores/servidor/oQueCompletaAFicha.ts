import type { Prestador } from '@/cadastro/prestador'
import type { DadosFiscaisDoPrestador } from '../../tipos'

/** Os de um grupo valem juntos: o número de uma carteira com a validade de outra não é de ninguém. */
type Grupos<T> = readonly (readonly (keyof T)[])[]

const DA_FICHA: Grupos<Prestador> = [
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

const FISCAIS: Grupos<DadosFiscaisDoPrestador> = [
  ['nit'],
  ['ehMei'],
  [
    ...(['outraFonte', 'outraFonteMes', 'outraFonteBaseCentavos', 'comprovanteDescricao'] as const),
    ...(['comprovanteConferidoEm', 'comprovanteConferidoPor', 'comprovanteConferidoPorUid'] as const),
  ],
  ['declaradoNoCadastro'],
]

function oQueFalta<T extends object>(
  grupos: Grupos<T>,
  fica: T,
  saem: readonly T[],
  sabe: (valor: unknown) => boolean = Boolean,
): Partial<T> {
  const campos = grupos.flatMap(grupo => {
    const tem = !grupo.some(campo => sabe(fica[campo])) && saem.find(p => grupo.some(campo => sabe(p[campo])))
    return tem ? grupo.flatMap(campo => (sabe(tem[campo]) ? [[campo, tem[campo]]] : [])) : []
  })
  return Object.fromEntries(campos) as Partial<T>
}

/** Quem se cadastrou pelo link só disse o NIT: o que alguém conferiu pode estar na ficha que sai. */
export const oQueCompletaOsDadosFiscais = (fica: DadosFiscaisDoPrestador, saem: readonly DadosFiscaisDoPrestador[]) =>
  oQueFalta(FISCAIS, fica, saem, valor => (valor ?? 'nao_sei') !== 'nao_sei')

/** O que falta na ficha que fica e as que saem têm: sem isso, o CPF de uma pessoa sumiria com a ficha repetida. */
export function oQueCompletaAFicha(fica: Prestador, saem: readonly Prestador[]): Partial<Prestador> {
  // Quem foi bloqueado e se cadastrou outra vez continua bloqueado.
  const bloqueada = saem.find(({ status }) => status === 'Bloqueado')
  // Na ficha feita às pressas, na porta, a função é a mesma para todos.
  const delas = saem.flatMap(({ provisorio, funcoes = [] }) => (provisorio ? [] : funcoes))
  const funcoes = new Set([...(fica.funcoes ?? []), ...delas])
  const extras = Object.assign({}, ...saem.map(p => p.camposExtras), fica.camposExtras)
  return {
    ...oQueFalta(DA_FICHA, fica, saem),
    ...(funcoes.size > (fica.funcoes?.length ?? 0) && { funcoes: [...funcoes] }),
    ...(Object.keys(extras).length > 0 && { camposExtras: extras }),
    ...(bloqueada &&
      fica.status !== 'Bloqueado' && { status: 'Bloqueado', motivoBloqueio: bloqueada.motivoBloqueio ?? '' }),
  }
}
