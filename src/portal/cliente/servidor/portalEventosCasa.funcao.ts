/*
 * Lists the event nights a client contracts within a period, each with its team, the contracted
 * numbers per role and the comings and goings of third parties. The handler finds the client's
 * nights first, reads attendance and accesses for them together, and works out each team before
 * fetching the providers, since only the people in those teams need their CPF looked up. The CPF
 * leaves here masked, and the nights come newest first.
 */
import { CAMPO_ID } from '@nuvem/comum/consulta'
import { funcao } from '@nuvem/servidor/funcoes/funcao'
import { z } from 'zod'
import type { Prestador } from '@/cadastro/prestador'
import { agruparPor } from '@/data/empresa/agruparPor'
import { mapaPorId } from '@/data/empresa/mapaPorId'
import { somaDe } from '@/data/empresa/somaDe'
import { umId } from '@/data/servidor/umId'
import { compararTexto } from '@/data/texto/basico'
import { mascaraCpf } from '@/data/texto/documento'
import { acessosAindaDentro, estadas } from '@/eventos/fornecedores/acessos'
import { equipeNasVagas } from '@/eventos/noite/contasDaNoite'
import { fimPrevistoDoEvento } from '@/eventos/noite/horasDaNoite'
import { noiteFechada } from '@/eventos/termo/servidor/termoNaMesa'
import type { AcessoDeTerceiro, Evento } from '@/eventos/tipos'
import type { PresencaDeEvento } from '@/eventos/tiposDaNoite'
import type { EventoDaCasa } from '../tipos'
import { abre, clienteDoPedido, conferirPeriodo, umDia } from './escopo'
import { noitesDoCliente } from './eventosDoCliente'

/**
 * Inclusive or not, the limit is enforced by conferirPeriodo, which runs before the first read.
 */
const MAXIMO_DE_DIAS = 92

/**
 * The common shape for someone who turned up and someone who only confirmed, so both can be sorted
 * and grouped together. The prestadorId serves to find the CPF and is not passed on to the client.
 */
interface DaEquipe {
  prestadorId: string
  nome: string
  funcao: string
}

/** Acabada a hora, só conta quem entrou. De uma porta sem rede ainda não se sabe nada. */
const jaSeSabeQuemVeio = (evento: Evento, presencas: readonly PresencaDeEvento[]): boolean =>
  noiteFechada(evento) || (presencas.length > 0 && Date.now() >= (fimPrevistoDoEvento(evento) ?? Infinity))

/** Antes da noite, quem confirmou; depois dela, só quem veio. */
function quemTrabalha(evento: Evento, presencas: readonly PresencaDeEvento[]): DaEquipe[] {
  // A cancelled night has no team even when attendance was recorded. equipeDoEvento still lists
  // its contracted roles, each with naEquipe at 0.
  if (evento.status === 'Cancelado') return []
  const vieram = presencas.map(({ prestadorId, prestadorNome, funcao }) => ({
    prestadorId,
    nome: prestadorNome,
    funcao,
  }))
  // While the night is still open both sources count, and a person can be in both. Attendance
  // wins, so the role shown is the one recorded on arrival and nobody is counted twice.
  const jaVieram = new Set(vieram.map(({ prestadorId }) => prestadorId))
  // Once the outcome is known, those who confirmed but did not come drop out. An event with no
  // expected end is compared with Infinity, so only its closing can settle it.
  const confirmaram = jaSeSabeQuemVeio(evento, presencas)
    ? []
    : equipeNasVagas(evento).filter(e => e.confirmacao === 'confirmado' && !jaVieram.has(e.prestadorId))
  return [...vieram, ...confirmaram].sort((a, b) => compararTexto(a.funcao, b.funcao) || compararTexto(a.nome, b.nome))
}

/**
 * Roles come from the slots and from the people together, slots first. A role with slots of 2 and
 * 3 and nobody in it gives contratado 5 and naEquipe 0, while someone working in a role without
 * slots gives contratado 0. A missing or negative quantity adds nothing.
 */
function equipeDoEvento(
  evento: Evento,
  pessoas: readonly DaEquipe[],
  cpfDe: (prestadorId: string) => string | undefined,
): EventoDaCasa['equipe'] {
  const porFuncao = agruparPor(pessoas, ({ funcao }) => funcao)
  const vagas = agruparPor(evento.vagas ?? [], ({ funcao }) => funcao)
  return {
    totalDaEquipe: pessoas.length,
    porFuncao: [...new Set([...vagas.keys(), ...porFuncao.keys()])].map(funcao => ({
      funcao,
      naEquipe: porFuncao.get(funcao)?.length ?? 0,
      contratado: somaDe(vagas.get(funcao) ?? [], ({ quantidade }) => Math.max(0, quantidade || 0)),
    })),
    pessoas: pessoas.map(({ prestadorId, nome, funcao }) => ({ nome, funcao, cpf: mascaraCpf(cpfDe(prestadorId)) })),
  }
}

/**
 * One credential can have several stays, so being still inside is not a property of the credential
 * alone. A stay is marked dentro only when it has no exit and its entry is the very one
 * acessosAindaDentro reports as open.
 */
function acessosDoEvento(acessos: readonly AcessoDeTerceiro[]): EventoDaCasa['acessos'] {
  const dentro = new Map(acessosAindaDentro(acessos).map(({ credencialId, em }) => [credencialId, em]))
  return estadas(acessos).map(({ credencialId, empresaNome, pessoaNome, funcao, entradaEm, saidaEm }) => ({
    credencialId,
    empresaNome,
    pessoaNome,
    funcao,
    entrada: entradaEm,
    saida: saidaEm,
    dentro: !saidaEm && dentro.get(credencialId) === entradaEm,
  }))
}

/** As noites que um cliente contrata, com quem trabalha nelas: sem o que se paga a cada um. */
export default funcao({
  entrada: z.object({ inicio: umDia, fim: umDia, clienteId: umId.optional() }),
  quem: abre('portal-eventos'),
  async executar({ inicio, fim, clienteId }, contexto): Promise<EventoDaCasa[]> {
    conferirPeriodo(inicio, fim, MAXIMO_DE_DIAS)
    const { banco, ator } = contexto
    const raiz = `orgs/${ator.orgId}`
    // Null means the client contracts no nights, and then the events are not queried at all.
    // Otherwise these filters already carry both the client's contract records and what the reader
    // may see.
    const filtros = await noitesDoCliente(contexto, await clienteDoPedido(contexto, clienteId))
    const eventos = filtros
      ? await banco.buscar<Evento>(`${raiz}/eventos`, {
          filtros: [...filtros, ['data', '>=', inicio], ['data', '<=', fim]],
        })
      : []
    if (!eventos.length) return []
    const ids = eventos.map(({ id }) => id)
    const casas = [...new Set(eventos.map(({ localId }) => localId))]
    // Accesses are searched by venue and date, so nights of other clients at the same venue can
    // come along. They are dropped further on, because accesses are looked up only by the ids of
    // this client's events.
    const [presencas, acessos] = await Promise.all([
      banco.buscar<PresencaDeEvento>(`${raiz}/eventos_presencas`, { filtros: [['eventoId', 'in', ids]] }),
      banco.buscar<AcessoDeTerceiro>(`${raiz}/terceiros_acessos`, {
        filtros: [
          ['localId', 'in', casas],
          ['eventoData', '>=', inicio],
          ['eventoData', '<=', fim],
        ],
      }),
    ])
    const presencasDe = agruparPor(presencas, ({ eventoId }) => eventoId)
    const acessosDe = agruparPor(acessos, ({ eventoId }) => eventoId)
    const equipes = eventos.map(evento => ({ evento, pessoas: quemTrabalha(evento, presencasDe.get(evento.id) ?? []) }))
    const prestadores = mapaPorId(
      await banco.buscar<Prestador>(`${raiz}/prestadores`, {
        filtros: [[CAMPO_ID, 'in', [...new Set(equipes.flatMap(({ pessoas }) => pessoas.map(p => p.prestadorId)))]]],
      }),
    )
    return equipes
      .map(({ evento, pessoas }) => ({
        id: evento.id,
        nome: evento.nome,
        localNome: evento.localNome,
        data: evento.data,
        horaInicio: evento.horaInicio,
        horaFim: evento.horaFim,
        cancelado: evento.status === 'Cancelado',
        equipe: equipeDoEvento(evento, pessoas, id => prestadores.get(id)?.cpf),
        acessos: acessosDoEvento(acessosDe.get(evento.id) ?? []),
        temTermo: noiteFechada(evento),
      }))
      .sort((a, b) => (a.data < b.data ? 1 : -1))
  },
})
