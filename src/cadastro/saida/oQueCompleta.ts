import type { ValorAnterior } from '@nuvem/comum/anteriores'
import { pontoDesdeDaPessoa } from '@/escalas/jornada/jornadaParaFrequencia'
import { CAMPOS_DA_FICHA, CARIMBOS_DA_FICHA, CONTA_BANCARIA, ENDERECO } from '../camposDaFicha'
import { diferencasNosDatados } from '../contrato/coerencia'
import type { Funcionario } from '../tipos'
import { mesmoEmprego } from './mesmoEmprego'

/** Valem juntos: a conta de uma ficha no banco da outra pagaria a pessoa errada, e o almoço em branco de uma é o de uma hora. */
const INSEPARAVEIS: readonly (readonly string[])[] = [
  CONTA_BANCARIA,
  ENDERECO,
  ['perfilBeneficioId', 'perfilBeneficioOrigem'],
  ['almocoAutomatico', 'almocoAutomaticoMin'],
]

const donoDe = (campo: string) =>
  CARIMBOS_DA_FICHA.has(campo) ? 'ficha' : (CAMPOS_DA_FICHA.get(campo)?.dono ?? 'pessoa')

const temValor = (valor: unknown): boolean =>
  valor !== undefined && valor !== null && valor !== '' && !(Array.isArray(valor) && valor.length === 0)

type Falta = (campo: string, dentro?: 'esocial.') => boolean

/** Se a ficha que fica não sabe do campo, e a que sai pode dizê-lo. */
function oQueFalta(fica: Partial<Funcionario>, sai: Partial<Funcionario>): Falta {
  const vem: ReadonlySet<string> = new Set(mesmoEmprego(fica, sai) ? ['pessoa', 'contrato'] : ['pessoa'])
  // A folha paga pelo histórico do contrato: o que desmente a ficha que fica não vem junto.
  const termos = {
    salarioCentavos: fica.salarioCentavos || undefined,
    cargo: fica.cargo || undefined,
    jornada: fica.esocial?.jornada ?? undefined,
  }
  const desmentida = diferencasNosDatados(sai, termos).length > 0 && 'vigenciasContratuais'
  // O que se esvaziou numa data já se conhece: a pensão que acabou não volta com a outra ficha.
  const jaSeSoube = new Set(fica.anteriores?.flatMap(({ campo }) => [campo, campo.split('.')[0]!]))
  return (campo, dentro) => {
    const naQueFica: Readonly<Record<string, unknown>> = { ...(dentro ? fica.esocial : fica) }
    const juntos = INSEPARAVEIS.find(grupo => grupo.includes(campo)) ?? [campo]
    const sabido = (um: string) => temValor(naQueFica[um]) || jaSeSoube.has((dentro ?? '') + um)
    return campo !== desmentida && vem.has(donoDe((dentro ?? '') + campo)) && !juntos.some(sabido)
  }
}

/** O que a ficha que sai tem e falta na que fica: sem isso, o salário e a conta de uma pessoa sumiriam com a repetida. */
export function oQueCompleta(fica: Partial<Funcionario>, sai: Partial<Funcionario>): Partial<Funcionario> {
  const falta = oQueFalta(fica, sai)
  const faltam = <T extends object>(naQueSai: T, dentro?: 'esocial.'): Partial<T> =>
    Object.fromEntries(
      Object.entries(naQueSai).filter(([campo, valor]) => temValor(valor) && falta(campo, dentro)),
    ) as Partial<T>
  const esocial = faltam(sai.esocial ?? {}, 'esocial.')
  const [meu, dela] = [fica, sai].map(pontoDesdeDaPessoa)
  return {
    ...faltam(sai),
    // As faltas de antes de uma das fichas existir são da mesma pessoa.
    ...(mesmoEmprego(fica, sai) && meu && dela && dela < meu && { pontoDesde: dela }),
    ...(Object.keys(esocial).length > 0 && { esocial: { ...fica.esocial, ...esocial } }),
  }
}

/** O que esses campos já valeram: o adicional que começou em dezembro não se paga em novembro por mudar de ficha. */
export function passadoQueCompleta(fica: Partial<Funcionario>, sai: Partial<Funcionario>): ValorAnterior[] {
  const falta = oQueFalta(fica, sai)
  return (sai.anteriores ?? []).filter(({ campo }) => {
    const [primeiro = '', dentro = ''] = campo.split('.')
    return primeiro === 'esocial' ? falta(dentro, 'esocial.') : falta(primeiro)
  })
}
