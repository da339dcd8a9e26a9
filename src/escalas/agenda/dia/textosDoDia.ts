import type { Dia } from '@/data/calendario/dias'
import { diaNoFuso, horaDoInstante } from '@/data/calendario/fuso'
import { pluralizar } from '@/data/texto/basico'
import type { Tom } from '@/data/ui/avisos/Selo'
import type { CelulaDoDia, PessoaNaCelula } from '../celulas'
import type { LinhaDeCobertura } from '../efetivo'
import { type BatidaDaPessoa, entradaDoTurno } from '../entradaDoTurno'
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
  /** As da pessoa; nulas enquanto não chegam. */
  batidas: readonly BatidaDaPessoa[] | null
}

function batidaDoTurno(
  { horario, vinculo }: Pick<PessoaNaCelula, 'horario' | 'vinculo'>,
  { postoId, data, agora, toleranciaMin, batidas }: PontoDoDia,
): (TextoComTom & { estado: 'bateu' | 'atrasado' | 'aguardando' | 'sem-batida' }) | null {
  const inicio = inicioDoTurno({ data, horario })
  if (vinculo === 'freelancer' || inicio === null || !batidas) return null
  const limite = inicio + toleranciaMin * MS_POR_MINUTO
  const entrada = entradaDoTurno(inicio, batidas, postoId)
  if (entrada !== null)
    return entrada > limite
      ? { estado: 'atrasado', texto: `Atrasado · bateu às ${horaDoInstante(entrada)}`, tom: 'atencao' }
      : { estado: 'bateu', texto: `Bateu às ${horaDoInstante(entrada)}`, tom: 'ok' }
  const noutro = entradaDoTurno(inicio, batidas)
  if (noutro !== null)
    return { estado: 'sem-batida', texto: `Bateu noutro posto às ${horaDoInstante(noutro)}`, tom: 'grave' }
  if (diaNoFuso(agora) < data) return null
  return agora <= limite
    ? { estado: 'aguardando', texto: `Entra às ${horaDoInstante(inicio)}`, tom: 'neutro' }
    : { estado: 'sem-batida', texto: 'Sem batida', tom: 'grave' }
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
  const { texto, tom } = batidaDoTurno(pessoa, ponto) ?? presenca
  return { texto, tom, ...(presenca.fonte === 'ponto' && { dica: VEM_DO_PONTO }) }
}
