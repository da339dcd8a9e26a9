/*
 * Builds sample attendances for the demonstration, and the door records of one night. gerar reads
 * people, venues, values and events from the collection it is handed, so the events must already
 * exist, as depoisDe declares. Each rostered person gives at most one attendance per night. The
 * latest closed night then gets photos, incident notes and refused attempts, drawn from its own
 * attendances so that names and ids agree.
 */
import { Instante } from '@nuvem/comum/valores'
import type { Prestador } from '@/cadastro/prestador'
import { somarDias } from '@/data/calendario/dias'
import { paraISO } from '@/data/calendario/fuso'
import { aindaVaiSer } from '@/data/demonstracao/horaPassada'
import { type DocumentoDeExemplo, documento, type ParteDaDemonstracao } from '@/data/demonstracao/partes'
import { criarSorteio } from '@/data/demonstracao/sorteio'
import { mapaPorId } from '@/data/empresa/mapaPorId'
import type { Escalado, Evento, LocalDeEvento, ValoresDoEvento } from '../tipos'
import {
  type FotoDeConferencia,
  idDaPresenca,
  type OcorrenciaDoEvento,
  type PresencaDeEvento,
  type TentativaDePorta,
} from '../tiposDaNoite'
import { instanteDaHora } from './horasDaNoite'

const MS_POR_MINUTO = 60_000

/** As noites mais velhas que isto já foram pagas. */
const DIAS_ATE_O_PAGAMENTO = 12

function presencaDeExemplo(
  evento: Evento,
  escalado: Escalado,
  { pessoa, casa, diariaCentavos }: { pessoa?: Prestador; casa?: LocalDeEvento; diariaCentavos: number },
  hoje: string,
): PresencaDeEvento | null {
  // Made from the event and the person, and also handed to criarSorteio, so each attendance has a
  // draw of its own.
  const id = idDaPresenca(evento.id, escalado.prestadorId)
  const sorteio = criarSorteio(id)
  // Um em vinte não veio.
  if (escalado.confirmacao !== 'confirmado' || sorteio.chance(0.05)) return null
  // The offset runs from 20 minutes early to 35 late, so entries fall between 19:40 and 20:35.
  const entrada = instanteDaHora(evento.data, '20:00')! + sorteio.inteiro(-20, 35) * MS_POR_MINUTO
  // On tonight's event an entry that is still ahead gives no attendance, so the list can be
  // partial.
  if (aindaVaiSer(entrada)) return null
  // The exit falls on the next calendar day, hence somarDias: 04:30 plus at most 70 minutes, so
  // 05:40 at the latest.
  const saida = instanteDaHora(somarDias(evento.data, 1), '04:30')! + sorteio.inteiro(0, 70) * MS_POR_MINUTO
  // Tonight's attendances have no exit yet. On a past night that is not closed, about three in ten
  // lack one; on a past closed night they all have it.
  const esqueceuDeSair = evento.data >= hoje || (evento.status !== 'Encerrado' && sorteio.chance(0.3))
  // Payment depends on the night's age: more than 12 days before hoje is paid, exactly 12 is still
  // pending. About one in ten of the paid ones lacks the bank's confirmation.
  return {
    id,
    eventoId: evento.id,
    localId: evento.localId,
    localNome: evento.localNome,
    data: evento.data,
    clienteId: evento.clienteId,
    prestadorId: escalado.prestadorId,
    prestadorNome: escalado.nome,
    cpf: pessoa?.cpf ?? '',
    funcao: escalado.funcao,
    diariaCentavos,
    diariaOrigem: 'vaga',
    entradaEm: paraISO(entrada),
    saidaEm: esqueceuDeSair ? null : paraISO(saida),
    entradaGeo: casa?.geo ? { lat: casa.geo.lat, lng: casa.geo.lng } : null,
    confiancaFacial: sorteio.inteiro(55, 78) / 100,
    foraDaEscala: false,
    ...(evento.data < somarDias(hoje, -DIAS_ATE_O_PAGAMENTO)
      ? { pagamento: 'pago', pagamentoConfirmadoPeloBanco: !sorteio.chance(0.1) }
      : { pagamento: 'pendente' }),
    // Nascida hoje, passaria por uma que só chegou depois de o relatório se fechar.
    criadoEm: Instante.deMillis(entrada),
  }
}

/**
 * The drawing has to be encoded because a bare # in its colours would start a fragment and cut the
 * data URL short.
 */
const RETRATO_DE_EXEMPLO = `data:image/svg+xml,${encodeURIComponent(
  '<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 60 80"><rect width="60" height="80" fill="#cbd5e1"/><circle cx="30" cy="30" r="14" fill="#64748b"/><path d="M4 80c0-20 11-30 26-30s26 10 26 30z" fill="#64748b"/></svg>',
)}`

/** O que a porta e a coordenação guardaram da última noite encerrada. */
function portaDeExemplo(evento: Evento, presencas: readonly PresencaDeEvento[]): DocumentoDeExemplo[] {
  const daNoite = { eventoId: evento.id, localId: evento.localId }
  // Works on the event's own date, so it suits evening hours only; a time after midnight would
  // land at the start of that date, before the night began.
  const em = (hora: string) => instanteDaHora(evento.data, hora)!
  // At most five entry photos. The second is the odd one out: identified by cpf, not matching, at
  // distance 0.61 against 0.24 for the others.
  const fotos = presencas.slice(0, 5).map(
    (p, i): FotoDeConferencia => ({
      ...daNoite,
      id: `foto-${p.id}`,
      tipo: 'entrada',
      prestadorId: p.prestadorId,
      prestadorNome: p.prestadorNome,
      cpf: p.cpf,
      eventoNome: evento.nome,
      localNome: evento.localNome,
      data: evento.data,
      em: p.entradaEm,
      ...(i === 1 && { origem: 'cpf' }),
      conferencia: { veredito: i === 1 ? 'nao_confere' : 'confere', distancia: i === 1 ? 0.61 : 0.24, pareceCom: null },
      foto: RETRATO_DE_EXEMPLO,
    }),
  )
  // Also the base of its own correction, a second document 15 minutes later that points back
  // through retificaId and leaves this one in place.
  const ocorrencia: OcorrenciaDoEvento = {
    ...daNoite,
    id: `ocorrencia-${evento.id}`,
    texto: 'Princípio de briga perto do bar, resolvido pela equipe sem feridos.',
    foto: null,
    autorNome: 'Coordenação',
    em: paraISO(em('23:40')),
    criadoEm: Instante.deMillis(em('23:40')),
  }
  // horaIndice is the number of whole hours since the epoch. Both attempts carry the index of
  // 20:10, and their last moments, 20:25 and 20:50, fall in the same hour.
  const naPorta = { ...daNoite, eventoData: evento.data, horaIndice: Math.floor(em('20:10') / 3_600_000) }
  // undefined when nobody came that night, and the document is then skipped below.
  const negada = presencas[0] && {
    ...naPorta,
    id: `tentativa-${evento.id}-1`,
    tipo: 'pessoa' as const,
    prestadorId: presencas[0].prestadorId,
    prestadorNome: presencas[0].prestadorNome,
    motivo: 'checkout_antes_da_hora',
    acao: 'saida' as const,
    via: 'rosto' as const,
    contagem: 2,
    primeiraEmMs: em('20:10'),
    ultimaEmMs: em('20:25'),
  }
  return [
    ...fotos.map(foto => documento('eventos_fotos', foto)),
    documento('eventos_ocorrencias', ocorrencia),
    documento('eventos_ocorrencias', {
      ...ocorrencia,
      id: `${ocorrencia.id}-retificada`,
      texto: 'Foi perto do palco, e não do bar.',
      em: paraISO(em('23:55')),
      retificaId: ocorrencia.id,
    }),
    ...(negada ? [documento('eventos_tentativas', negada)] : []),
    documento('eventos_tentativas', {
      ...naPorta,
      id: `tentativa-${evento.id}-2`,
      tipo: 'aparelho',
      contagem: { rosto_nao_reconhecido: 4, cpf_nao_encontrado: 1 },
      cpfsNaoEncontrados: ['***.982.247-**'],
      ultimaEmMs: em('20:50'),
    } satisfies TentativaDePorta),
  ]
}

export const parte: ParteDaDemonstracao = {
  depoisDe: ['eventos'],
  gerar(hoje, acervo) {
    const pessoas = mapaPorId(acervo<Prestador>('prestadores'))
    const casas = mapaPorId(acervo<LocalDeEvento>('eventos_locais'))
    const valores = mapaPorId(acervo<ValoresDoEvento>('eventos_valores'))
    // Tonight is kept, because some of its entries may already have happened.
    const noites = acervo<Evento>('eventos').filter(e => e.status !== 'Cancelado' && e.data <= hoje)
    const presencas = noites.flatMap(evento =>
      evento.escalados.flatMap(escalado => {
        // The rate is looked up in the event's values document and not on the roster; without an
        // entry there it becomes 0.
        const diaria = valores.get(evento.id)?.escalados.find(v => v.prestadorId === escalado.prestadorId)
        const dele = {
          pessoa: pessoas.get(escalado.prestadorId),
          casa: casas.get(evento.localId),
          diariaCentavos: diaria?.diariaCentavos ?? 0,
        }
        // A null becomes an empty list, which flatMap drops, so absent people leave no gap.
        return presencaDeExemplo(evento, escalado, dele, hoje) ?? []
      }),
    )
    // filter makes a new array, so sorting does not reorder noites. With no closed night this is
    // undefined and no door records are made.
    const ultima = noites.filter(({ encerradoEm }) => encerradoEm).sort((a, b) => b.data.localeCompare(a.data))[0]
    return [
      ...presencas.map(presenca => documento('eventos_presencas', presenca)),
      ...(ultima
        ? portaDeExemplo(
            ultima,
            presencas.filter(({ eventoId }) => eventoId === ultima.id),
          )
        : []),
    ]
  },
}
