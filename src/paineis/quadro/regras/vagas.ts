import { type Dia, somarDias } from '@/data/calendario/dias'
import { diaNoFuso, horaDoInstante } from '@/data/calendario/fuso'
import { formatarData } from '@/data/calendario/textos'
import { somaDe } from '@/data/empresa/somaDe'
import { inteiro } from '@/data/texto/numeros'
import type { ResumoDasVagas } from '@/escalas/tipos'

function avisoDoEmail(email: ResumoDasVagas['email'] | undefined): string | null {
  if (email?.ok !== false) return null
  return email.motivo === 'sem-email'
    ? 'Este resumo não foi enviado a ninguém — falta cadastrar o endereço em Escalas.'
    : `O e-mail deste resumo não saiu (${email.motivo || 'motivo não registrado'}).`
}

/** Quem só vê alguns postos recebe um resumo de cada um deles, e não o do dia inteiro. */
export function juntarResumos(resumos: readonly ResumoDasVagas[]): ResumoDasVagas[] {
  const inteiros = resumos.filter(({ postoId }) => !postoId)
  const [primeiro] = resumos
  if (inteiros.length || !primeiro) return inteiros
  const porPosto = resumos.flatMap(resumo => resumo.porPosto)
  return [{ ...primeiro, porPosto, totalVagos: somaDe(porPosto, ({ vagos }) => vagos) }]
}

/** As vagas de um dia, como o servidor as contou na véspera; com o teste, só as dos postos que passam nele. */
export function resumoDasVagas(
  resumos: readonly ResumoDasVagas[],
  dia: Dia,
  passa?: (registro: { postoId: string }) => boolean,
) {
  const resumo = resumos.find(({ data }) => String(data).slice(0, 10) === dia)
  const postos = (resumo?.porPosto ?? [])
    .map(posto => ({ ...posto, vagos: inteiro(posto.vagos) }))
    .filter(posto => posto.vagos > 0 && (!passa || passa(posto)))
    .sort((a, b) => b.vagos - a.vagos)
  const vagas =
    !passa && Number.isFinite(resumo?.totalVagos) ? resumo!.totalVagos : somaDe(postos, ({ vagos }) => vagos)
  return {
    mostrar: vagas > 0,
    data: dia,
    vagas,
    postos,
    apuradoEm: resumo?.em ?? null,
    avisoDeEmail: avisoDoEmail(resumo?.email),
  }
}

/** Quando o servidor fez a conta que se está a ler. */
export function textoDaApuracao(instante: string | null | undefined, agora: number): string | null {
  const dia = diaNoFuso(instante)
  if (!dia) return null
  const hoje = diaNoFuso(agora)
  const hora = horaDoInstante(instante)
  if (dia === hoje) return `apurado hoje às ${hora}`
  return dia === somarDias(hoje, -1) ? `apurado ontem às ${hora}` : `apurado em ${formatarData(dia)} às ${hora}`
}
