/*
 * Builds the WhatsApp part of the demonstration data: three configuration documents and up to 27
 * conversations with their messages. `gerar` fixes one reference minute, takes contacts from the
 * `acervo` and pairs each with a scripted case; `conversaDoCaso` then turns the pair into
 * documents. Times are counted backwards from that minute, and the summary on each conversation is
 * derived from its messages, so the two agree. The contacts are read from records that must
 * already be there, hence `depoisDe`.
 */
import type { Prestador } from '@/cadastro/prestador'
import type { Funcionario } from '@/cadastro/tipos'
import { fimDoDiaNoFuso } from '@/data/calendario/fuso'
import { type Acervo, type DocumentoDeExemplo, documento, type ParteDaDemonstracao } from '@/data/demonstracao/partes'
import { QUEM_ENTRA } from '@/data/demonstracao/quemEntra'
import { atendimentoPadrao, type ConfigDoAtendimentoWa, DOCUMENTO_DO_ATENDIMENTO } from './atender/robo/atendimento'
import { comVinculo } from './conversas/comVinculo'
import { type ConexaoGuardada, DOCUMENTO_DA_CONEXAO, DOCUMENTO_DOS_ENVIOS } from './conversas/conexao'
import { chaveDaConversa, telefoneGuardado } from './conversas/telefone'
import type { ConversaWhatsApp, MensagemWhatsApp, VinculoDaConversa } from './tipos'

const MINUTO = 60_000

const { rh, operacoes, admin } = QUEM_ENTRA
const DP = 'grupo:grupo-dp'
const CAMPO = 'grupo:grupo-operacoes'

/**
 * Keeps the default options and only assigns a sector to each. An option whose id is not in the
 * small map gets `setorId: null`.
 */
const atendimento: ConfigDoAtendimentoWa = {
  ...atendimentoPadrao('Grupo Atalaia'),
  ativa: true,
  expediente: [1, 2, 3, 4, 5].map(dia => ({ dia, de: '07:00', ate: '19:00' })),
  opcoes: atendimentoPadrao().opcoes.map(opcao => ({
    ...opcao,
    setorId: { rh: 'grupo-dp', escala: 'grupo-operacoes', operacoes: 'grupo-operacoes' }[opcao.id] ?? null,
  })),
}

const conexao: ConexaoGuardada = {
  conectado: true,
  inscrito: true,
  ensaio: true,
  phoneNumberId: 'ensaio',
  wabaId: 'ensaio',
  numeroExibicao: '+55 21 3030-4040',
  nome: 'Grupo Atalaia',
  conectadoEm: '2026-01-05T12:00:00.000Z',
}

/** ">" é o contato, "<" quem atende, "=" o robô, "#" uma nota da equipe. */
type Fala = `${'>' | '<' | '=' | '#'} ${string}`

interface Caso {
  /**
   * The layout matters: character 0 picks direction and author, and the text starts at character
   * 2, after the space.
   */
  falas: readonly Fala[]
  /** Há quantos minutos foi a última fala. */
  haMin: number
  /**
   * Visibility tags, copied to the conversation and to each of its messages.
   */
  visivelPara: string[]
  /**
   * Who attends: signs the "<" and "#" lines, and is the assignee while the case is not
   * `resolvida`.
   */
  com?: { uid: string; nome: string }
  resolvida?: true
  porLer?: number
  /** A última mensagem da equipe não chegou. */
  falhou?: string
}

const MENU = '= Para agilizar, me diga do que você precisa:'

/** Do mais urgente ao que já se resolveu; o resto das conversas repete os últimos, mais antigos. */
const CASOS: readonly Caso[] = [
  {
    falas: [
      '> Boa tarde, o vigilante da noite ainda não chegou no posto',
      MENU,
      '> 4',
      '= Certo! Já estou chamando alguém da equipe. Responda por aqui mesmo. 🙂',
      '> A portaria está vazia, podem mandar alguém?',
    ],
    haMin: 4,
    visivelPara: [CAMPO],
    porLer: 3,
  },
  {
    falas: [
      '> Oi, meu holerite veio sem o adicional noturno',
      MENU,
      '> 1',
      '= Certo! Já estou chamando alguém da equipe. Responda por aqui mesmo. 🙂',
    ],
    haMin: 12,
    visivelPara: [DP],
    porLer: 2,
  },
  {
    falas: [
      '> Bom dia! Vocês fazem portaria para condomínio?',
      MENU,
      '> 5',
      '= Certo! Já estou chamando alguém da equipe. Responda por aqui mesmo. 🙂',
    ],
    haMin: 25,
    visivelPara: ['fila'],
    porLer: 2,
  },
  {
    // Na última hora da janela: depois dela, só um modelo chega.
    falas: ['> Preciso da segunda via do informe de rendimentos', '< Estou separando para você.'],
    haMin: 23 * 60 + 20,
    visivelPara: [DP],
    com: rh,
  },
  {
    falas: [
      '> Posso trocar minha folga de sábado com o Cláudio?',
      '< Pode, desde que ele confirme por aqui.',
      '> Ele já confirmou!',
      '# Falta lançar a troca na Agenda da Escala.',
    ],
    haMin: 50,
    visivelPara: [CAMPO],
    com: operacoes,
    porLer: 1,
  },
  {
    falas: ['> Quando cai o vale-transporte?', '< Hoje até as 18h.', '> Obrigada!'],
    haMin: 3 * 60,
    visivelPara: [DP],
    com: rh,
    resolvida: true,
  },
  {
    falas: ['> Foto', '> É o atestado de hoje', '< Recebido, melhoras!'],
    haMin: 5 * 60,
    visivelPara: [DP],
    com: rh,
  },
  {
    falas: [
      '< Olá! Temos um recado para você sobre a sua escala de amanhã. Responda esta mensagem para falar com a equipe.',
    ],
    haMin: 6 * 60,
    visivelPara: ['fila'],
    falhou: 'O WhatsApp não consegue entregar a este número: ele pode não ter WhatsApp.',
  },
  {
    falas: ['> Sair', '= Pronto — você não vai mais receber nossos avisos automáticos.'],
    haMin: 26 * 60,
    visivelPara: ['fila'],
    resolvida: true,
  },
  {
    falas: ['> Quero conversar sobre o aviso que recebi', '< Vamos marcar uma conversa amanhã às 10h?', '> Combinado'],
    haMin: 30 * 60,
    visivelPara: [`uid:${admin.uid}`],
    com: admin,
  },
  {
    falas: [
      '> Vocês ainda estão contratando?',
      MENU,
      '> 1',
      '< Estamos, sim. Mande o currículo por aqui.',
      '> Arquivo\ncurriculo.pdf',
    ],
    haMin: 2 * 24 * 60,
    visivelPara: [DP],
    resolvida: true,
  },
  {
    falas: ['> O portão da garagem está travado', '< Já avisamos o supervisor da área.', '> Resolvido, obrigado'],
    haMin: 3 * 24 * 60,
    visivelPara: [CAMPO],
    resolvida: true,
  },
]

/**
 * With 12 cases, 27 contacts make two full rounds and then the first three cases again.
 */
const QUANTAS = 27

interface Contato {
  telefone: string
  nome: string
  vinculo: VinculoDaConversa | null
}

/** Quase todos estão no cadastro; um ou outro só deu o nome dele no WhatsApp. */
function contatosDoAcervo(acervo: Acervo): Contato[] {
  // Only records with a phone can become a conversation, since the phone gives the conversation
  // its key.
  const colaboradores = acervo<Funcionario>('funcionarios').filter(({ id, tel }) => tel && id.startsWith('pessoa-'))
  const prestadores = acervo<Prestador>('prestadores').filter(({ telefone }) => telefone)
  // Positions 40 to 61 give at most 22 employees, and none if the list has 40 or fewer. The last
  // `map` takes `tel` out, so that `vinculo` holds only `tipo`, `id` and `nome`.
  const doCadastro = [
    ...colaboradores.slice(40, 62).map(({ id, nome, tel }) => ({ tipo: 'funcionario' as const, id, nome, tel: tel! })),
    ...prestadores
      .slice(0, 4)
      .map(({ id, nome, telefone }) => ({ tipo: 'prestador' as const, id, nome, tel: telefone })),
  ].map(({ tel, ...vinculo }) => ({ telefone: tel ?? '', nome: vinculo.nome, vinculo }))
  const deFora = ['+55 21 98100-2030', '+351 912 345 678', '+55 21 98100-2031'].map((telefone, i) => ({
    telefone,
    nome: ['Síndica Marta', 'João Pires', 'Edifício Aurora'][i]!,
    vinculo: null,
  }))
  // Those from outside come first, so they survive the cut to `QUANTAS` and receive the first
  // three cases. A full list has 3 + 22 + 4 = 29 contacts, and the cut leaves out the last two
  // providers.
  return [...deFora, ...doCadastro]
}

/**
 * `undefined` lets the author fall through to the name in `com` and, without one, to "Aviso
 * automático".
 */
const AUTORES = { '<': undefined, '=': 'Atendimento automático', '#': undefined } as const

/**
 * `i` is the contact's position and goes into the message ids, so a case repeated in a later round
 * does not reuse them.
 */
function conversaDoCaso(caso: Caso, contato: Contato, agora: number, i: number): DocumentoDeExemplo[] {
  const { falas, haMin, visivelPara, com, resolvida, porLer = 0, falhou } = caso
  const chave = chaveDaConversa(contato.telefone)
  const fim = agora - haMin * MINUTO
  // Lines are three minutes apart and the last one falls on `fim`. In a case of five lines with
  // `haMin` 4, the first is 12 minutes before the last, or 16 before `agora`. Incoming lines carry
  // no author, notes carry no delivery status, and a failure marks only the last line.
  const mensagens = falas.map((fala, n): MensagemWhatsApp => {
    const quem = fala[0] as '>' | '<' | '=' | '#'
    const entrada = quem === '>'
    const ultima = n === falas.length - 1
    return {
      id: `wa-exemplo-${i}-${n}`,
      conversaId: chave,
      tipo: quem === '#' ? 'nota' : 'texto',
      direcao: entrada ? 'entrada' : 'saida',
      texto: fala.slice(2),
      em: new Date(fim - (falas.length - 1 - n) * 3 * MINUTO).toISOString(),
      ...(!entrada && { autorNome: AUTORES[quem] ?? com?.nome ?? 'Aviso automático' }),
      ...(!entrada && quem !== '#' && { ensaio: true, status: falhou && ultima ? 'erro' : 'lida' }),
      ...(falhou && ultima && { erro: falhou }),
    }
  })
  // Notes stay out of the summary. In the case that ends with a note, the conversation shows the
  // contact's line before it, three minutes older. Each case needs at least one line that is not a
  // note, or `ultima` would be undefined.
  const contadas = mensagens.filter(({ tipo }) => tipo !== 'nota')
  const ultima = contadas.at(-1)!
  // Missing when the contact never wrote, and then `janelaClienteEm` is left out. In the case of
  // 23 h 20 min, the contact's line is three minutes older still: 1,403 minutes ago, which leaves
  // 37 of the 24-hour window.
  const doContato = contadas.findLast(({ direcao }) => direcao === 'entrada')
  const conversa: ConversaWhatsApp = {
    id: chave,
    chave,
    telefone: telefoneGuardado(contato.telefone),
    nome: contato.nome,
    nomePerfilWa: contato.nome.split(' ')[0]!,
    ...comVinculo(contato.vinculo),
    naoLidas: porLer,
    status: resolvida ? 'resolvida' : 'aberta',
    atribuidoA: com && !resolvida ? { uid: com.uid, nome: com.nome } : null,
    ultimaMsgEm: ultima.em,
    ultimaMsgTexto: ultima.texto,
    ultimaMsgDirecao: ultima.direcao,
    ...(doContato && { janelaClienteEm: doContato.em }),
    visivelPara,
  }
  // Messages repeat the visibility of their conversation. The contact record that refuses mass
  // sending appears only when the first line is exactly "> Sair".
  return [
    documento('wa_conversas', conversa),
    ...mensagens.map(mensagem =>
      documento('wa_mensagens', { ...mensagem, visivelPara, funcionarioId: conversa.funcionarioId ?? null }),
    ),
    ...(falas[0] === '> Sair' ? [documento('wa_contatos', { id: chave, recebeMassa: false, em: ultima.em })] : []),
  ]
}

export const parte: ParteDaDemonstracao = {
  depoisDe: ['cadastro', 'eventos', 'shell'],
  gerar(hoje, acervo) {
    // Does not go past the end of `hoje`: for a day already over, the conversations count back
    // from its last moment.
    const agora = Math.min(Date.now(), fimDoDiaNoFuso(hoje)!)
    // Ao minuto: gerada duas vezes no mesmo instante, sai igual.
    const minuto = agora - (agora % MINUTO)
    const conversas = contatosDoAcervo(acervo)
      .slice(0, QUANTAS)
      .flatMap((contato, i) => {
        // The first round uses the cases as written. Contact 14 is in round 1 with case 2, so its
        // `haMin` is 25 + 5,760 + 98 = 5,883.
        const volta = Math.floor(i / CASOS.length)
        const caso = CASOS[i % CASOS.length]!
        // In round 0 this is `false`, and spreading it changes nothing. Later rounds come out
        // resolved and read. Four days per round exceed the oldest case, of three days, so a
        // repeated conversation stays older than the whole round before it; the seven minutes per
        // contact vary the times.
        const antiga = volta > 0 && {
          resolvida: true as const,
          porLer: 0,
          haMin: caso.haMin + volta * 4 * 24 * 60 + i * 7,
        }
        return conversaDoCaso({ ...caso, ...antiga }, contato, minuto, i)
      })
    return [
      documento('config', { id: DOCUMENTO_DA_CONEXAO, ...conexao }),
      documento('config', { id: DOCUMENTO_DO_ATENDIMENTO, ...atendimento }),
      documento('config', { id: DOCUMENTO_DOS_ENVIOS, ligado: true, itens: {} }),
      ...conversas,
    ]
  },
}
