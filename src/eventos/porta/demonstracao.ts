/*
 * Builds demonstration records for an event under way today, in which one team member failed to
 * appear and an authorised substitute took the place. The gerar method needs venues, people and
 * kiosks already in acervo, and returns documents without saving them. It creates the full team
 * first, then rewrites it with the swap, splits off the money values, and derives the presences
 * and the swap record from the same people, so ids and times agree across collections.
 */
import type { Prestador } from '@/cadastro/prestador'
import { fimDoDiaNoFuso, paraISO } from '@/data/calendario/fuso'
import { documento, type ParteDaDemonstracao } from '@/data/demonstracao/partes'
import type { DispositivoPareado } from '@/ponto/tipos'
import { instanteDaHora } from '../noite/horasDaNoite'
import { separarValoresDoEvento } from '../noite/valores'
import type { Escalado, Evento, LocalDeEvento, Vaga } from '../tipos'
import { idDaPresenca, idDaTroca, type PresencaDeEvento, type TrocaNaPorta } from '../tiposDaNoite'

const MS_POR_MINUTO = 60_000
/**
 * Five minutes, used as the earliest arrival: 00:05 on the day of the event.
 */
const MADRUGADA_MS = 5 * MS_POR_MINUTO
const VAGAS: Vaga[] = [
  { funcao: 'Segurança', quantidade: 6, diariaCentavos: 15000, cobradoCentavos: 24000 },
  { funcao: 'Recepcionista', quantidade: 3, diariaCentavos: 13000, cobradoCentavos: 21000 },
]
/** Quem da equipe já chegou, na ordem dela. */
const CHEGARAM = 6

/** Uma festa de dia inteiro: a qualquer hora há uma noite em curso para olhar. */
function festaDeHoje(hoje: string, casa: LocalDeEvento, pessoas: readonly Prestador[]): Evento {
  // Invitations and replies are dated 26 hours before midnight, which is 22:00 two days earlier
  // when no clock change intervenes.
  const em = paraISO(instanteDaHora(hoje, '00:00')! - 26 * 60 * MS_POR_MINUTO)
  // Takes the last active people holding each function, up to its quantity. With enough people
  // this gives six plus three, security first, and that order decides who is missing later.
  const equipe = VAGAS.flatMap(({ funcao, quantidade, diariaCentavos = 0 }): Escalado[] =>
    pessoas
      .filter(p => p.status === 'Ativo' && p.funcoes?.includes(funcao))
      .slice(-quantidade)
      .map(({ id, nome }) => ({
        prestadorId: id,
        nome,
        funcao,
        diariaCentavos,
        confirmacao: 'confirmado',
        convidadoEm: em,
        respondidoEm: em,
      })),
  )
  return {
    id: 'noite-em-curso',
    nome: 'Virada do Porto',
    localId: casa.id,
    localNome: casa.nome,
    clienteId: casa.clienteId,
    data: hoje,
    horaChegada: '00:00',
    horaInicio: '00:00',
    horaFim: '23:59',
    horaLiberaSaida: '',
    modoConvite: 'confirmacao',
    vagas: VAGAS,
    escalados: equipe,
    disponiveis: [],
    materiais: [],
    observacoes: '',
    status: 'Confirmado',
    campoHistorico: [],
  }
}

export const parte: ParteDaDemonstracao = {
  depoisDe: ['eventos/noite', 'ponto/aparelhos'],
  gerar(hoje, acervo) {
    const casas = acervo<LocalDeEvento>('eventos_locais')
    const pessoas = acervo<Prestador>('prestadores')
    const quiosques = acervo<DispositivoPareado>('dispositivos').filter(({ tipo }) => tipo === 'eventos')
    // The second venue hosts the event, so at least two must exist.
    const casa = casas[1]!
    const festa = festaDeHoje(hoje, casa, pessoas)
    // Capped at the end of the given day, so a past day does not get times that fall after it.
    const agora = Math.min(Date.now(), fimDoDiaNoFuso(hoje)!)
    const abriu = instanteDaHora(hoje, '00:00')! + MADRUGADA_MS
    // The first team member becomes the absentee; the rest keep their order.
    const [faltou, ...equipe] = festa.escalados
    // The substitute must be active, hold the absentee's function and be outside the team, or the
    // swap would duplicate someone.
    const substituto = pessoas.find(
      p =>
        p.status === 'Ativo' &&
        p.funcoes?.includes(faltou!.funcao) &&
        !festa.escalados.some(e => e.prestadorId === p.id),
    )!
    const comRosto = new Set(pessoas.filter(p => p.temBiometria).map(({ id }) => id))
    // The authorisation below is facial, so the authoriser must have biometrics; the last such
    // team member is taken.
    const autorizador = equipe.findLast(({ prestadorId }) => comRosto.has(prestadorId))!
    // Eighty minutes ago, but never before 00:05: at 00:30 the swap is dated 00:05, and at 10:00
    // it is dated 08:40.
    const em = paraISO(Math.max(abriu, agora - 80 * MS_POR_MINUTO))
    const autorizacao: TrocaNaPorta['autorizacao'] = {
      nome: autorizador.nome,
      rubricaDataUrl: '',
      em,
      metodo: 'facial',
      autorizadorId: autorizador.prestadorId,
      confiancaFacial: 0.31,
      autorizadorPapel: null,
    }
    // Function, daily rate and confirmation come from the absentee; identity and times are
    // replaced, and the link back to the absentee is kept.
    const entrou: Escalado = {
      ...faltou!,
      prestadorId: substituto.id,
      nome: substituto.nome,
      convidadoEm: em,
      respondidoEm: em,
      substituiuPrestadorId: faltou!.prestadorId,
      substituiuNome: faltou!.nome,
      autorizacao,
    }
    const trocado: Escalado = { ...faltou!, substituidoPorNome: substituto.nome, autorizacao }
    // The absentee stays in the list, marked with the substitute's name, and the substitute goes
    // last.
    const escalados = [trocado, ...equipe, entrou]
    const { evento, valores } = separarValoresDoEvento({ ...festa, escalados })
    // Index 0 is the substitute, who enters at the moment of the swap with a zero daily rate. The
    // others arrive 12 minutes apart: index 1 entered 88 minutes ago and index 6 entered 28
    // minutes ago, neither earlier than 00:05.
    const presencas = [entrou, ...equipe.slice(0, CHEGARAM)].map(({ prestadorId, nome, funcao, diariaCentavos }, i) => {
      const presenca: PresencaDeEvento = {
        id: idDaPresenca(festa.id, prestadorId),
        eventoId: festa.id,
        localId: casa.id,
        localNome: casa.nome,
        data: hoje,
        clienteId: casa.clienteId,
        prestadorId,
        prestadorNome: nome,
        cpf: pessoas.find(({ id }) => id === prestadorId)?.cpf ?? '',
        funcao,
        ...(i ? { diariaCentavos, diariaOrigem: 'vaga' } : { diariaCentavos: 0 }),
        entradaEm: i ? paraISO(Math.max(abriu, agora - (100 - i * 12) * MS_POR_MINUTO)) : em,
        saidaEm: null,
        entradaGeo: casa.geo && { lat: casa.geo.lat, lng: casa.geo.lng },
        confiancaFacial: 0.7,
        foraDaEscala: false,
        pagamento: 'pendente',
      }
      return documento('eventos_presencas', presenca)
    })
    // Built without an id because idDaTroca derives the id from these fields.
    const troca: Omit<TrocaNaPorta, 'id'> = {
      eventoId: festa.id,
      localId: casa.id,
      data: hoje,
      funcao: faltou!.funcao,
      substituidoId: faltou!.prestadorId,
      substituidoNome: faltou!.nome,
      prestadorId: substituto.id,
      prestadorNome: substituto.nome,
      autorizacao,
      em,
    }
    return [
      ...quiosques.map(({ id }, i) => {
        // Kiosks and venues are paired by position, so there must be a venue for each kiosk. The
        // second kiosk thereby belongs to the event's venue, which is why it is the one given a
        // recent access below.
        const { id: eventoLocalId, nome: eventoLocalNome, clienteId } = casas[i]!
        return documento('dispositivos', { id, eventoLocalId, eventoLocalNome, clienteId: clienteId ?? '' })
      }),
      // O da festa está no ar; os outros só se ligam na noite deles.
      documento('aparelhos', {
        id: `aparelho-${quiosques[1]!.id}`,
        ultimoAcesso: paraISO(agora - MS_POR_MINUTO),
        bateria: 82,
        bateriaEm: paraISO(agora - MS_POR_MINUTO),
        carregando: true,
      }),
      documento('prestadores', { id: autorizador.prestadorId, podeAutorizarSubstituicao: true }),
      documento('eventos', evento),
      documento('eventos_valores', { ...valores!, id: festa.id, localId: casa.id, data: hoje }),
      documento('eventos_trocas', { id: idDaTroca(troca), ...troca }),
      ...presencas,
    ]
  },
}
