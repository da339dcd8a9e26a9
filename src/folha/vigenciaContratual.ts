import type { Funcionario } from '@/cadastro/tipos'
import { type Dia, ehDiaIso, somarDias } from '@/data/calendario/dias'
import { diaBr } from '@/data/calendario/textos'
import type { RiscoDoPosto, ValoresDoRisco, VersaoDoRisco } from '@/escalas/tipos'
import type { JornadaDoContrato, MudancaDeContrato, TermosDoContrato } from './tipos'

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

/** O risco a gravar quando outro passa a valer em `desde`: o de agora vai para o histórico, até a véspera. */
export function arquivarRiscoDoPosto(
  guardado: Partial<RiscoDoPosto> | null | undefined,
  novos: ValoresDoRisco,
  desde: Dia,
): Omit<RiscoDoPosto, 'id'> {
  const { insalubridadePct, adicionalPericulosidade, laudo, vigenteDe, historico = [] } = guardado ?? {}
  const versao: VersaoDoRisco = {
    insalubridadePct: insalubridadePct || 0,
    adicionalPericulosidade: adicionalPericulosidade === true,
    laudo: laudo ?? { numero: '', responsavel: '', agentes: '', emitidoEm: '', validoAte: '' },
    vigenteDe: vigenteDe ?? null,
    vigenteAte: somarDias(desde, -1),
  }
  const diziaAlgo = insalubridadePct || adicionalPericulosidade || laudo?.numero
  return { ...novos, vigenteDe: desde, historico: diziaAlgo ? [...historico, versao] : historico }
}

export const MAXIMO_DE_MUDANCAS = 200

export const textoDaJornada = (jornada: JornadaDoContrato | null | undefined): string =>
  jornada?.dscJorn || (jornada?.qtdHrsSem ? `${jornada.qtdHrsSem} h por semana` : '—')

const CAMPOS_DA_JORNADA_DO_CONTRATO = ['qtdHrsSem', 'tpJornada', 'tmpParc', 'dscJorn', 'horNoturno'] as const

const mesmaJornada = (a: TermosDoContrato['jornada'], b: TermosDoContrato['jornada']): boolean =>
  CAMPOS_DA_JORNADA_DO_CONTRATO.every(campo => (a?.[campo] ?? '') === (b?.[campo] ?? ''))

function conferirDataDaMudanca(
  { admissao, desligamentoEm }: Funcionario,
  aPartirDe: Dia,
  anterior: MudancaDeContrato | undefined,
  hoje: Dia,
): string | null {
  if (!ehDiaIso(aPartirDe)) return 'Diga a partir de que dia a mudança vale (uma data que exista).'
  if (aPartirDe > hoje)
    return 'A mudança só pode valer de hoje para trás: registre-a no dia em que ela começa (o sistema não vira o salário sozinho numa data futura).'
  if (ehDiaIso(admissao) && aPartirDe <= admissao)
    return `No dia da admissão (${diaBr(admissao)}) ou antes não há mudança: é o contrato inicial. Se o valor estava errado desde a admissão, marque "É correção de erro de digitação".`
  if (ehDiaIso(desligamentoEm) && aPartirDe > desligamentoEm)
    return `A pessoa saiu em ${diaBr(desligamentoEm)}: mudança de contrato depois da saída não existe.`
  return anterior && aPartirDe < anterior.aPartirDe
    ? `Já há mudança registrada a partir de ${diaBr(anterior.aPartirDe)}. Uma mudança com data anterior a ela se registra desfazendo antes a mais nova (no histórico do contrato).`
    : null
}

export interface PedidoDeMudanca {
  aPartirDe: Dia
  motivo: 'jornada'
  novo: Required<Pick<TermosDoContrato, 'jornada'>>
}

export type MudancaRegistrada =
  { ok: true; lista: MudancaDeContrato[]; vigencia: MudancaDeContrato | null } | { ok: false; erro: string }

/** Duas mudanças no mesmo dia viram uma, que guarda o que valia antes da primeira; se uma anula a outra, não fica nenhuma. */
export function registrarMudancaDeContrato(
  ficha: Funcionario,
  { aPartirDe, motivo, novo }: PedidoDeMudanca,
  autor: Pick<MudancaDeContrato, 'por' | 'porNome' | 'em'>,
  hoje: Dia,
): MudancaRegistrada {
  const lista = mudancasOrdenadas(ficha.vigenciasContratuais)
  if (lista.length >= MAXIMO_DE_MUDANCAS)
    return {
      ok: false,
      erro: `A ficha já tem ${MAXIMO_DE_MUDANCAS} mudanças de contrato registradas — fale com o suporte.`,
    }
  const doDia = lista.at(-1)?.aPartirDe === aPartirDe ? lista.pop() : undefined
  const atual = ficha.esocial?.jornada ?? null
  if (!doDia && mesmaJornada(atual, novo.jornada))
    return { ok: false, erro: 'Nada mudou no salário, no cargo nem na jornada do contrato.' }
  const erro = conferirDataDaMudanca(ficha, aPartirDe, lista.at(-1), hoje)
  if (erro) return { ok: false, erro }

  const muda: TermosDoContrato = { ...doDia?.muda, ...novo }
  const antes: TermosDoContrato = { jornada: atual, ...doDia?.antes }
  if (mesmaJornada(muda.jornada, antes.jornada)) for (const termos of [muda, antes]) delete termos.jornada
  if (!Object.keys(muda).length) return { ok: true, lista, vigencia: null }
  const vigencia = { aPartirDe, dtEf: doDia?.dtEf ?? null, muda, antes, motivo, motivoTexto: null, ...autor }
  return { ok: true, lista: [...lista, vigencia], vigencia }
}
