import { apagarCampo } from '@nuvem/cliente/banco'
import { excecaoParaGravar } from '@/beneficios/ficha/excecao'
import type { EsocialDaFicha, Funcionario, ValeTransporteDaFicha } from '../tipos'
import { camposParaGravar } from './formulario'
import type { FormularioDaFicha } from './tipos'

interface OQueMudou {
  /** De quem ainda vai ser cadastrado grava-se o formulário inteiro. */
  nova: boolean
  form: FormularioDaFicha
  mudaram: readonly (keyof FormularioDaFicha)[]
  /** O salário que se vê é o da tabela de cargos: entra na ficha com a primeira mudança que se grave. */
  salarioDoCargo: boolean
  vale: ValeTransporteDaFicha
  mudouOVale: boolean
  /** Nulo quando não mudou. */
  esocial: EsocialDaFicha | null
  vigencias: Funcionario['vigenciasContratuais'] | null
  quem: string
  em: string
}

/** O que o "Salvar" escreve no registro da pessoa. */
export function fichaParaGravar({
  nova,
  form,
  mudaram,
  salarioDoCargo,
  vale,
  mudouOVale,
  esocial,
  vigencias,
  quem,
  em,
}: OQueMudou): Record<string, unknown> {
  const campos = nova ? (Object.keys(form) as typeof mudaram) : mudaram.filter(campo => campo !== 'esocial')
  return {
    ...camposParaGravar(form, [...campos, ...(salarioDoCargo && campos.length ? (['salario'] as const) : [])]),
    ...(esocial && { esocial }),
    ...(vigencias && { vigenciasContratuais: vigencias }),
    ...(mudouOVale && { valeTransporte: vale }),
    ...(campos.includes('beneficioExcecao') && {
      beneficioExcecao: excecaoParaGravar(form.beneficioExcecao, quem, em) ?? apagarCampo(),
    }),
  }
}
