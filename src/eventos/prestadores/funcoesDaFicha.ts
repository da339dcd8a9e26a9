import type { Prestador } from '@/cadastro/prestador'
import { VIGILANTE } from '../noite/textosDosLinks'

/** A ficha feita às pressas, na porta, põe a mesma função em todos: até alguém a completar, serve para qualquer uma. */
export const serveNaFuncao = ({ provisorio, funcoes }: Pick<Prestador, 'provisorio' | 'funcoes'>, funcao: string) =>
  !!provisorio || !!funcoes?.includes(funcao)

/** As funções da ficha provisória depois de a pessoa ser escalada; nulo quando não mudam. */
export function funcoesDeQuemEntrou(
  { provisorio, funcoes = [], cnvNumero }: Pick<Prestador, 'provisorio' | 'funcoes' | 'cnvNumero'>,
  funcao: string,
): string[] | null {
  if (!provisorio || !funcao || funcoes.includes(funcao)) return null
  // Sem a carteira, a ficha com "Vigilante" não se poderia salvar.
  return [...funcoes.filter(f => f !== VIGILANTE || cnvNumero?.trim()), funcao]
}
