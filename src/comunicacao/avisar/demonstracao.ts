/*
 * Builds the communication part of the demonstration data: configuration, sent e-mails, WhatsApp
 * queue items and notices to people. It declares that it comes after 'cadastro' because it takes
 * employees and clients from the collection handed to gerar. Dates are counted back from hoje, and
 * draws are seeded with text made from the day offset or the item index. Outcomes that should
 * cover a known range of cases come from fixed tables walked by index, not from chance.
 */
import type { Cliente, Funcionario } from '@/cadastro/tipos'
import { naoEhFreelancer } from '@/cadastro/vinculo'
import { type Dia, somarDias } from '@/data/calendario/dias'
import { paraISO } from '@/data/calendario/fuso'
import { diaBr } from '@/data/calendario/textos'
import { documento, type ParteDaDemonstracao } from '@/data/demonstracao/partes'
import { criarSorteio, type Sorteio } from '@/data/demonstracao/sorteio'
import type { AvisoDoSistema } from '@/data/salas/aviso'
import { primeiroNome } from '@/data/texto/basico'
import { chaveDaConversa, telefoneGuardado } from '../conversas/telefone'
import type { ItemDaFilaWhatsApp } from '../tipos'
import { type CanalUsado, comODesfecho, type DesfechoNoCanal, descricaoDoPlano } from './avisoAPessoa'
import { DOCUMENTO_DOS_CANAIS, DOCUMENTOS_VIGIADOS } from './canais'
import { catalogoDeAvisos } from './catalogoDeAvisos'
import {
  type AvisoAPessoa,
  DOCUMENTO_DA_COMUNICACAO,
  type DocumentoVigiado,
  type EmailEnviado,
  type Remetente,
} from './tipos'

const DIAS = 60
const CONTA = 'avisos@grupoatalaia.example'
const COBRANCA: Remetente = {
  id: 'remetente-cobranca',
  nome: 'Cobrança Grupo Atalaia',
  email: 'cobranca@grupoatalaia.example',
  provedor: 'google',
}

/**
 * These go into erro in the form a mail server or a connection reports them, and the history
 * screen classifies that same field into readable text.
 */
const FALHAS = [
  '535-5.7.8 Username and Password not accepted',
  '550-5.1.1 The email account that you tried to reach does not exist',
  'connect ETIMEDOUT',
  '452 4.5.3 Too many recipients',
]

/**
 * Only an obrigatorio of exactly true is excluded here; emailsDoDia tests the field again before
 * marking a message as blocked.
 */
const POR_EMAIL = catalogoDeAvisos.filter(({ canais, obrigatorio }) => canais.includes('email') && obrigatorio !== true)

/**
 * Takes two draws, hour and then minute, from the generator it receives. The padding keeps the
 * text valid ISO: 9 and 5 become 09:05:00.
 */
const instante = (dia: Dia, sorteio: Sorteio): string =>
  paraISO(
    `${dia}T${String(sorteio.inteiro(8, 18)).padStart(2, '0')}:${String(sorteio.inteiro(0, 59)).padStart(2, '0')}:00`,
  )

function emailsDoDia(dia: Dia, haDias: number, paraClientes: readonly string[]): EmailEnviado[] {
  // One generator serves the whole day and is consumed in order. An extra draw added in the middle
  // would shift the later values of that day.
  const sorteio = criarSorteio(`emails/${haDias}`)
  return Array.from({ length: sorteio.inteiro(3, 8) }, (_, i) => {
    const { id: aviso, nome, area, destinos, obrigatorio } = sorteio.um(POR_EMAIL)
    const falhou = sorteio.chance(0.08)
    // The day twenty days back plays the part of a day with e-mail switched off. A message that
    // failed is not also blocked, so the two spreads that write erro below do not compete.
    const bloqueado = !falhou && haDias === 20 && !obrigatorio
    return {
      id: `email-exemplo-${haDias}-${i}`,
      aviso,
      motivo: `exemplo:${haDias}-${i}`,
      area,
      assunto: `${nome} — ${diaBr(dia)}`,
      para: destinos ? 'plantao@grupoatalaia.example' : sorteio.um(paraClientes),
      de: CONTA,
      em: instante(dia, sorteio),
      ok: !falhou && !bloqueado,
      ...(falhou && { erro: sorteio.um(FALHAS) }),
      ...(bloqueado && { bloqueado, erro: 'o envio de e-mail está desligado na Central de Comunicação' }),
    }
  })
}

/**
 * Read in a cycle of seven, four of them sent. Index 3 gives the 'erro' entry, and so does index
 * 10, because 10 % 7 is 3.
 */
const ESTADOS: readonly Pick<ItemDaFilaWhatsApp, 'estado' | 'motivo'>[] = [
  { estado: 'enviado' },
  { estado: 'enviado' },
  { estado: 'enviado' },
  { estado: 'erro', motivo: 'O WhatsApp não consegue entregar a este número: ele pode não ter WhatsApp' },
  { estado: 'enviado' },
  { estado: 'sem-destino', motivo: 'sem um celular que sirva' },
  { estado: 'cancelado', motivo: 'este aviso está desligado na Conexão do WhatsApp' },
]

function mensagemDaFila(ficha: Funcionario, aviso: AvisoDoSistema, dia: Dia, i: number): ItemDaFilaWhatsApp {
  const desfecho = ESTADOS[i % ESTADOS.length]!
  const em = instante(dia, criarSorteio(`fila/${i}`))
  // Without a destination the phone is blanked before both the stored number and the conversation
  // key are derived, so the item agrees with its own reason.
  const telefone = desfecho.estado === 'sem-destino' ? '' : ficha.tel
  // The catalogue entry must have chaveWhatsapp, which parte ensures by filtering before it calls
  // this. The outcome is spread after the common fields and supplies estado and, where there is
  // one, motivo.
  return {
    id: `fila-exemplo-${i}`,
    aviso: aviso.id,
    item: aviso.chaveWhatsapp!,
    envio: aviso.envio ?? 'transacional',
    nomeContato: ficha.nome,
    telefone: telefoneGuardado(telefone),
    chave: chaveDaConversa(telefone),
    criadoEm: em,
    ...desfecho,
    ...(desfecho.estado === 'enviado' && { enviadoEm: em }),
  }
}

const NAO_PELO_ESCRITORIO: [canal: CanalUsado, desfecho: DesfechoNoCanal] = [
  'whatsapp-qr',
  { houve: 'sem-canal', motivo: 'este número não leva avisos a uma pessoa' },
]

/**
 * Each entry is one story, with the channels in the order they were tried. A story ends at the
 * channel that got through; the last one runs out of channels without any delivery.
 */
const DESFECHOS: readonly [canal: CanalUsado, desfecho: DesfechoNoCanal][][] = [
  [['aplicativo', { houve: 'saiu' }]],
  [
    ['aplicativo', { houve: 'sem-canal', motivo: 'não tem acesso ao aplicativo' }],
    ['whatsapp', { houve: 'saiu', forma: 'modelo' }],
  ],
  [
    ['aplicativo', { houve: 'sem-canal', motivo: 'nenhum telefone dela aceita avisos' }],
    ['whatsapp', { houve: 'falhou', forma: 'modelo', motivo: 'O número pode não ter WhatsApp' }],
    NAO_PELO_ESCRITORIO,
    ['email', { houve: 'saiu' }],
  ],
  [
    ['aplicativo', { houve: 'sem-canal', motivo: 'não tem acesso ao aplicativo' }],
    ['whatsapp', { houve: 'sem-canal', motivo: 'sem um celular que sirva' }],
    NAO_PELO_ESCRITORIO,
    ['email', { houve: 'sem-canal', motivo: 'não há e-mail na ficha' }],
  ],
]

function avisoDeExemplo({ id: funcionarioId, nome }: Funcionario, hoje: Dia, i: number): AvisoAPessoa {
  // Three documents against four stories: since 3 and 4 share no factor, the twelve notices that
  // parte asks for show each pairing once.
  const documentoVigiado = (['cnv', 'aso', 'reciclagem'] as DocumentoVigiado[])[i % 3]!
  const { rotulo } = DOCUMENTOS_VIGIADOS[documentoVigiado]
  const criadoEm = paraISO(`${somarDias(hoje, -1 - i)}T08:20:00`)
  // The offsets keep thirty days between notice and expiry. For i = 0 it was created yesterday and
  // expires in 29 days; for i = 5, six days ago and in 24 days.
  const vence = diaBr(somarDias(hoje, 29 - i))
  const novo: AvisoAPessoa = {
    id: `aviso-exemplo-${i}`,
    funcionarioId,
    pessoa: { nome },
    estado: 'nova',
    aviso: 'pessoas.documento-vencendo',
    motivo: `documento:${documentoVigiado}`,
    plano: { descricao: descricaoDoPlano, descartes: [] },
    conteudo: {
      titulo: `${rotulo}: vence em ${vence}`,
      texto: `Olá, ${primeiroNome(nome)}!\n\nO seu documento "${rotulo}" vence em ${vence}. Procure o RH para renovar a tempo e continuar na escala.`,
    },
    tentativas: [],
    criadoEm,
  }
  // Replays the story through comODesfecho, starting from a new notice with no attempts, so that
  // the state and the attempts come from the same function instead of being written by hand.
  return DESFECHOS[i % DESFECHOS.length]!.reduce(
    (aviso, [canal, desfecho]) => comODesfecho(aviso, canal, desfecho, criadoEm),
    novo,
  )
}

export const parte: ParteDaDemonstracao = {
  depoisDe: ['cadastro'],
  // The queue uses people 20 to 47 and the personal notices 60 to 71, so no record feeds both.
  // With fewer people the slices just come out shorter or empty. Queue dates go back two days per
  // item, from yesterday to 55 days ago, which stays inside the sixty days of e-mails.
  gerar(hoje, acervo) {
    const pessoas = acervo<Funcionario>('funcionarios').filter(ficha => ficha.tel && naoEhFreelancer(ficha))
    // A client without an e-mail becomes an empty list, which flatMap removes, leaving only
    // addresses to draw from.
    const clientes = acervo<Cliente>('clientes').flatMap(({ email }) => email || [])
    const peloWhatsApp = catalogoDeAvisos.filter(({ chaveWhatsapp }) => chaveWhatsapp)
    const dias = Array.from({ length: DIAS }, (_, i) => i + 1)
    return [
      documento('config', { id: DOCUMENTO_DA_COMUNICACAO, remetentes: [COBRANCA] }),
      documento('config', {
        id: DOCUMENTO_DOS_CANAIS,
        docVencendo: { ativo: false, antecedenciaDias: [30, 15, 7], documentos: ['cnv', 'reciclagem', 'aso'] },
      }),
      ...dias
        .flatMap(n => emailsDoDia(somarDias(hoje, -n), n, clientes))
        .map(email => documento('emails_enviados', email)),
      ...pessoas
        .slice(20, 48)
        .map((ficha, i) =>
          documento(
            'wa_fila',
            mensagemDaFila(ficha, peloWhatsApp[i % peloWhatsApp.length]!, somarDias(hoje, -1 - i * 2), i),
          ),
        ),
      ...pessoas.slice(60, 72).map((ficha, i) => documento('avisos_a_pessoas', avisoDeExemplo(ficha, hoje, i))),
    ]
  },
}
