import type { Funcionario } from '../cadastro/tipos'
import { ehDiaIso } from '../data/calendario/dias'
import type { MudancaDeContrato, TermosDoContrato } from './tipos'

/** Sem o que não se lê como mudança, da mais antiga para a mais nova; no mesmo dia vale a registrada por último. */
export function mudancasOrdenadas(lista: unknown): MudancaDeContrato[] {
  if (!Array.isArray(lista)) return []
  const porDia = new Map<string, MudancaDeContrato>()
  for (const mudanca of lista as (MudancaDeContrato | null)[]) {
    if (!mudanca || !ehDiaIso(mudanca.aPartirDe) || !Object.keys(mudanca.muda ?? {}).length) continue
    const outra = porDia.get(mudanca.aPartirDe)
    if (!outra || (mudanca.em ?? '') >= (outra.em ?? '')) porDia.set(mudanca.aPartirDe, mudanca)
  }
  return [...porDia.values()].sort((a, b) => (a.aPartirDe < b.aPartirDe ? -1 : 1))
}

export interface MudancaDesfeita {
  /** As mudanças que ficam. */
  lista: MudancaDeContrato[]
  /** O que volta a valer: só os termos em que a mudança mexeu. */
  restaura: TermosDoContrato
  desfeita: MudancaDeContrato
}

/** Tira a última mudança do contrato; nulo quando não há nenhuma. */
export function desfazerVigencia({
  vigenciasContratuais,
}: Pick<Funcionario, 'vigenciasContratuais'>): MudancaDesfeita | null {
  const lista = mudancasOrdenadas(vigenciasContratuais)
  const desfeita = lista.pop()
  if (!desfeita) return null
  const termos = Object.keys(desfeita.muda) as (keyof TermosDoContrato)[]
  const restaura = Object.fromEntries(termos.map(termo => [termo, desfeita.antes?.[termo] ?? null]))
  return { lista, restaura, desfeita }
}
