import type { Funcionario } from '@/cadastro/tipos'
import { type Dia, ehDiaIso } from '@/data/calendario/dias'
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

type Termo = keyof TermosDoContrato

const termoAtual: { [T in Termo]: (ficha: Funcionario) => TermosDoContrato[T] } = {
  salarioCentavos: ficha => ficha.salarioCentavos,
  cargo: ficha => ficha.cargo,
  jornada: ficha => ficha.esocial?.jornada,
}

/** Um aumento pode ser devido desde antes do dia em que foi registrado. */
const valeDesde = ({ aPartirDe, dtEf }: MudancaDeContrato, termo: Termo): Dia =>
  termo === 'salarioCentavos' && ehDiaIso(dtEf) && dtEf < aPartirDe ? dtEf : aPartirDe

/** O que o contrato dizia no dia. Depois da última mudança vale a ficha, que pode ter sido corrigida desde então. */
export function valorNaData<T extends Termo>(ficha: Funcionario, termo: T, dia: Dia): TermosDoContrato[T] {
  const mudancas = mudancasOrdenadas(ficha.vigenciasContratuais).filter(({ muda }) => termo in muda)
  const emVigor = mudancas.findLastIndex(mudanca => valeDesde(mudanca, termo) <= dia)
  if (emVigor === mudancas.length - 1) return termoAtual[termo](ficha)
  return emVigor < 0 ? mudancas[0]?.antes?.[termo] : mudancas[emVigor]?.muda[termo]
}

/** A ficha com o contrato como era no dia. */
export function fichaNaData(ficha: Funcionario, dia: Dia): Funcionario {
  if (!ficha.vigenciasContratuais?.length || !ehDiaIso(dia)) return ficha
  return {
    ...ficha,
    salarioCentavos: valorNaData(ficha, 'salarioCentavos', dia) || undefined,
    cargo: valorNaData(ficha, 'cargo', dia) || '',
    esocial: { ...ficha.esocial, jornada: valorNaData(ficha, 'jornada', dia) ?? null },
    vigenciasContratuais: [],
  }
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
