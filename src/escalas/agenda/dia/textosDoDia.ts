import type { Dia } from '@/data/calendario/dias'
import { diaNoFuso, horaDoInstante } from '@/data/calendario/fuso'
import { pluralizar } from '@/data/texto/basico'
import type { Tom } from '@/data/ui/avisos/Selo'
import { provasDePresenca, type RegistrosDePresenca, type TipoDeProva } from '../../valendo/presenca'
import type { CelulaDoDia, PessoaNaCelula } from '../celulas'
import type { LinhaDeCobertura } from '../efetivo'
import { entradaDoTurno } from '../entradaDoTurno'
import { inicioDoTurno, MS_POR_MINUTO, rotulosDaPresenca } from '../turno'

export function textoDaLinhaDeCobertura(
  { indice, previsto, real, vago }: LinhaDeCobertura,
  { conferirCargos }: Pick<CelulaDoDia, 'conferirCargos'>,
  postoTemPrevistos: boolean,
): string {
  if (conferirCargos && indice !== null) return `o contrato pede ${previsto}`
  if (!previsto) {
    if (!postoTemPrevistos) return pluralizar(real, 'pessoa', 'pessoas')
    return `${real} · ${indice === null ? 'fora do previsto' : 'o contrato não pede neste dia'}`
  }
  const placar = `${real} para ${pluralizar(previsto, 'vaga', 'vagas')}`
  if (vago) return `${placar} · ${vago === 1 ? 'falta' : 'faltam'} ${vago}`
  return real > previsto ? `${placar} · ${real - previsto} acima do contrato` : placar
}

interface TextoComTom {
  texto: string
  tom: Tom
}

function presencaNaAgenda(
  { presenca, vinculo }: Pick<PessoaNaCelula, 'presenca' | 'vinculo'>,
  diaChegou: boolean,
  postoSemFonte: boolean,
): TextoComTom & { fonte: 'manual' | 'ponto' } {
  const freelancer = vinculo === 'freelancer'
  const peloPonto = (texto: string, tom: Tom = 'neutro') => ({ fonte: 'ponto' as const, texto, tom })
  if (presenca === 'confirmada')
    return freelancer
      ? { fonte: 'manual', texto: 'Presente', tom: 'ok' }
      : peloPonto('Marcado presente na Agenda · no ponto, só com ajuste', 'atencao')
  if (presenca === 'nao-apareceu') return peloPonto(rotulosDaPresenca[presenca], 'grave')
  if (presenca === 'chegou-atrasado') return peloPonto(rotulosDaPresenca[presenca], 'atencao')
  if (freelancer) return { fonte: 'manual', texto: 'Freelancer: marque a presença', tom: 'neutro' }
  if (!diaChegou) return peloPonto('Escalado · presença pelo ponto')
  return peloPonto(postoSemFonte ? 'Presença pelo ponto (celular ou ajuste)' : 'Presença pelo ponto')
}

export interface PontoDoDia {
  postoId: string
  data: Dia
  agora: number
  toleranciaMin: number
  /** Os da pessoa; nulos enquanto não chegam. */
  registros: RegistrosDePresenca | null
}

/** O freelancer de quem já se sabe que veio: ninguém tem de lhe marcar a presença. */
export const freelancerJaVeio = (
  { vinculo, horario, veioAfinal }: PessoaNaCelula,
  { postoId, data, registros }: PontoDoDia,
): boolean =>
  vinculo === 'freelancer' &&
  (!!veioAfinal ||
    provasDePresenca({ postoId, data, horario }, registros ?? {}).some(({ prova }) => prova === 'entrada'))

/** O que as provas dizem de quem devia entrar a esta hora; nulo, se quem o diz é a agenda. */
function presencaProvada(
  { horario, vinculo, presenca }: PessoaNaCelula,
  { postoId, data, agora, toleranciaMin, registros }: PontoDoDia,
): TextoComTom | null {
  const inicio = inicioDoTurno({ data, horario })
  const freelancer = vinculo === 'freelancer'
  if (inicio === null || !registros || (freelancer && presenca === 'confirmada')) return null
  const limite = inicio + toleranciaMin * MS_POR_MINUTO
  const provas = provasDePresenca({ postoId, data, horario }, registros)
  const as = (tipo: TipoDeProva) => provas.find(({ prova }) => prova === tipo)?.ms ?? null
  const [entrada, ronda] = [as('entrada'), as('ronda')]
  if (entrada !== null)
    return entrada > limite
      ? { texto: `Atrasado · bateu às ${horaDoInstante(entrada)}`, tom: 'atencao' }
      : { texto: `Bateu às ${horaDoInstante(entrada)}`, tom: 'ok' }
  if (as('outra-batida') !== null) return { texto: 'Falta a batida da entrada', tom: 'atencao' }
  if (ronda !== null) return { texto: `Começou uma ronda às ${horaDoInstante(ronda)}`, tom: 'ok' }
  const noutro = freelancer ? null : entradaDoTurno(inicio, registros.batidas ?? [])
  if (noutro !== null) return { texto: `Bateu noutro posto às ${horaDoInstante(noutro)}`, tom: 'grave' }
  if (diaNoFuso(agora) < data) return null
  if (provas.length) return { texto: 'Presença lançada sem batida', tom: 'ok' }
  if (freelancer || presenca === 'confirmada') return null
  return agora <= limite
    ? { texto: `Entra às ${horaDoInstante(inicio)}`, tom: 'neutro' }
    : { texto: 'Sem batida', tom: 'grave' }
}

const VEM_DO_PONTO = 'A presença do CLT vem do ponto (relógio ou celular) — ninguém precisa marcar.'

export function situacaoDaLinha(
  pessoa: PessoaNaCelula,
  ponto: PontoDoDia,
  { faltaPendente, postoSemFonte }: { faltaPendente: boolean; postoSemFonte: boolean },
): TextoComTom & { dica?: string } {
  if (pessoa.estado === 'recusado') {
    if (faltaPendente) return { texto: 'Falta lançada · aguardando aprovação', tom: 'atencao' }
    return {
      texto: `Falta ${pessoa.respondidoPelaCentral ? 'lançada pela central' : 'avisada pela pessoa'}`,
      tom: 'grave',
    }
  }
  if (pessoa.afastadaPor) return { texto: pessoa.afastadaPor, tom: 'atencao' }
  if (pessoa.impedidaPor) return { texto: pessoa.impedidaPor, tom: 'grave' }
  const presenca = presencaNaAgenda(pessoa, ponto.data <= diaNoFuso(ponto.agora), postoSemFonte)
  if (freelancerJaVeio(pessoa, ponto)) return { texto: 'Presente', tom: 'ok' }
  const { texto, tom } = presencaProvada(pessoa, ponto) ?? presenca
  return { texto, tom, ...(presenca.fonte === 'ponto' && { dica: VEM_DO_PONTO }) }
}
