/*
 * Builds the sample data for the office WhatsApp: conversations, groups with their guests, the
 * history and the outgoing queue. It reads people and posts already generated by the parts it
 * depends on, turns them into contacts and guests, and returns one flat list of documents. Every
 * date is counted back from a single instant, which keeps the pieces consistent with each other.
 * The queue is built after the groups because it picks unresolved guests from the first group and
 * writes the queue item's id back into them.
 */
import type { Prestador } from '@/cadastro/prestador'
import type { Funcionario } from '@/cadastro/tipos'
import { fimDoDiaNoFuso } from '@/data/calendario/fuso'
import { type Acervo, type DocumentoDeExemplo, documento, type ParteDaDemonstracao } from '@/data/demonstracao/partes'
import { QUEM_ENTRA } from '@/data/demonstracao/quemEntra'
import type { Lotacao, Posto } from '@/escalas/tipos'
import { comVinculo } from '../conversas/comVinculo'
import { idDaConversaDoGrupo, idSemNumero } from '../conversas/conversaNaCaixa'
import { telefoneDeEnvio } from '../conversas/telefone'
import type { ConversaDoEscritorio, MensagemDoEscritorio, VinculoDaConversa } from '../tipos'
import {
  colaboradoresParaConversa,
  type PessoaParaConversa,
  prestadoresParaConversa,
} from './comecar/pessoasParaConversa'
import type {
  ConvidadoDoGrupo,
  EstadoDoConector,
  GrupoDoWhatsAppQr,
  ItemDeSaidaDoConector,
  RegistroDaConexao,
  ResponsaveisDaConexao,
  SituacaoDoConvidado,
} from './tipos'
import { type Convidados, chaveDoConvidado, SEM_CELULAR } from './waQrMotor/convidados'
import { ritmoPadrao } from './waQrMotor/ritmo'

const MINUTO = 60_000
const HORA = 60 * MINUTO
const DIA = 24 * HORA

const { admin, rh, operacoes } = QUEM_ENTRA
/** Enquanto ninguém foi escolhido, só os administradores leem o histórico e a fila. */
const SO_ADMIN = { gestoresId: 'atual', veem: ['admin'] } as const

/**
 * The sign gives the direction: ">" is a message received, "<" one sent by the office. The sign
 * and the space are cut off before the text is stored.
 */
type Autor = '>' | '<'
type Fala = `${Autor} ${string}`

interface Caso {
  /**
   * Age of the last message, in minutes; the earlier ones are placed before it.
   */
  haMin: number
  falas: readonly Fala[]
  porLer?: number
  /**
   * Applies to the last message, and only if the office sent it; the others sent by the office are
   * stored as "enviada".
   */
  situacao?: 'incerta' | 'erro'
}

/**
 * Paired with the contacts by position, so the order decides who gets which conversation. The
 * length also sets how many employees are taken: with ten cases, eight of them plus two service
 * providers.
 */
const CASOS: readonly Caso[] = [
  { haMin: 6, falas: ['< Bom dia! O uniforme novo chegou.', '> Posso buscar hoje à tarde?'], porLer: 1 },
  { haMin: 40, falas: ['> Esqueci o crachá no armário', '< Sem problema, a recepção libera a sua entrada.'] },
  { haMin: 95, falas: ['< O treinamento de sexta começa às 9h.', '> Estarei lá', '< Combinado!'] },
  { haMin: 3 * 60, falas: ['> Sair'] },
  { haMin: 5 * 60, falas: ['< A sala da reunião mudou: agora é no 3º andar.'], situacao: 'incerta' },
  { haMin: 8 * 60, falas: ['> Bom dia, alguém achou um guarda-chuva preto?'], porLer: 1 },
  { haMin: 26 * 60, falas: ['< Pode passar aqui para assinar o recibo do material?', '> Passo amanhã cedo'] },
  { haMin: 30 * 60, falas: ['< Confirme, por favor, o seu endereço.'], situacao: 'erro' },
  { haMin: 50 * 60, falas: ['> Obrigada pela ajuda de ontem!', '< Imagina, conte com a gente.'] },
  { haMin: 75 * 60, falas: ['> Qual o ramal do almoxarifado?', '< É o 214.'] },
]

const iso = (ms: number) => new Date(ms).toISOString()

interface Contato {
  id: string
  jid: string
  nome: string
  vinculo?: VinculoDaConversa
  grupo?: true
}

/**
 * Produces the conversation, its messages and, when the case calls for it, the contact's opt-out.
 * The conversation's summary fields are copied from the last message, so the list and the open
 * chat agree.
 */
function conversaDoCaso(
  { haMin, falas, porLer = 0, situacao }: Caso,
  { id, jid, nome, vinculo, grupo }: Contato,
  agora: number,
): DocumentoDeExemplo[] {
  // Messages are four minutes apart and end at haMin. Three lines with haMin 95 fall 103, 99 and
  // 95 minutes before the reference time.
  const mensagens = falas.map((fala, n): MensagemDoEscritorio => {
    const entrada = fala.startsWith('>')
    const ultima = n === falas.length - 1
    return {
      id: `qr-exemplo-${id}-${n}`,
      conversaId: id,
      tipo: 'texto',
      direcao: entrada ? 'entrada' : 'saida',
      texto: fala.slice(2),
      em: iso(agora - (haMin + (falas.length - 1 - n) * 4) * MINUTO),
      ...(entrada ? grupo && { autorNome: 'Participante' } : { autorNome: operacoes.nome, ensaio: true }),
      ...(!entrada && { status: ultima && situacao ? situacao : 'enviada' }),
      ...(ultima && situacao === 'erro' && { erro: 'Este número não tem WhatsApp.' }),
    }
  })
  // Requires at least one line in the case: with an empty list there would be no last message to
  // summarise.
  const ultima = mensagens.at(-1)!
  const conversa: ConversaDoEscritorio = {
    id,
    jid,
    nome,
    naoLidas: porLer,
    status: 'aberta',
    ...comVinculo(vinculo),
    ...(grupo && { tipo: 'grupo' }),
    ultimaMsgEm: ultima.em,
    ultimaMsgTexto: ultima.texto,
    ultimaMsgDirecao: ultima.direcao,
  }
  // Repeated on each message so that it matches its conversation, with an explicit null when the
  // contact is not an employee.
  const funcionarioId = conversa.funcionarioId ?? null
  return [
    documento('wa_qr_conversas', conversa),
    ...mensagens.map(mensagem => documento('wa_qr_mensagens', { ...mensagem, funcionarioId })),
    ...(falas[0] === '> Sair' ? [documento('wa_contatos', { id, recebeMassa: false, em: ultima.em })] : []),
  ]
}

/**
 * Callers filter out people without a conversaChave first, because that key becomes the
 * conversation's id.
 */
const contatoDa = ({ tipo, id, nome, telefone, conversaChave }: PessoaParaConversa): Contato => ({
  id: conversaChave,
  jid: telefoneDeEnvio(telefone),
  nome,
  vinculo: { tipo: tipo === 'colaborador' ? 'funcionario' : 'prestador', id, nome },
})

/**
 * Repeats every eight guests. "no grupo" and "saiu" are shorthand for this sample and are not
 * stored as situations.
 */
const SITUACOES: readonly (SituacaoDoConvidado | 'no grupo' | 'saiu')[] = [
  ...(['no grupo', 'no grupo', 'enviado', 'no grupo', 'incerta', 'saiu', 'erro', 'no grupo'] as const),
]

function convidadosDe(pessoas: readonly PessoaParaConversa[], agora: number): Convidados {
  return Object.fromEntries(
    pessoas.map((pessoa, i): [string, ConvidadoDoGrupo] => {
      // Guest 0 and guest 8 get the same case, since 8 % 8 is 0.
      const caso = SITUACOES[i % SITUACOES.length]!
      // Both joined at some point, so both are stored as an invite sent, and what tells them apart
      // is the dates of entry and exit.
      const entrou = caso === 'no grupo' || caso === 'saiu'
      // Invites go out three minutes apart, starting five days back: the guest at index 4 was
      // invited twelve minutes after the first.
      const enviadoEm = iso(agora - 5 * DIA + i * 3 * MINUTO)
      const { tipo, id, nome, conversaChave: chave, telefoneFinal: final } = pessoa
      // Having no key outranks the drawn case: the guest is then "fora", with the no-mobile
      // reason, zero sends and no dates. A failed invite keeps ultimoEnvioEm but has no enviadoEm,
      // because it was tried and did not go out.
      const convidado: ConvidadoDoGrupo = {
        tipo,
        id,
        nome,
        chave,
        final,
        itemId: null,
        situacao: !chave ? 'fora' : entrou ? 'enviado' : (caso as SituacaoDoConvidado),
        motivo: !chave ? SEM_CELULAR : caso === 'erro' ? 'Este número não tem WhatsApp.' : null,
        envios: chave ? 1 : 0,
        enviadoEm: chave && caso !== 'erro' ? enviadoEm : null,
        ultimoEnvioEm: chave ? enviadoEm : null,
        entrouEm: chave && entrou ? iso(agora - 4 * DIA) : null,
        saiuEm: chave && caso === 'saiu' ? iso(agora - 2 * DIA) : null,
      }
      return [chaveDoConvidado(convidado), convidado]
    }),
  )
}

interface Pessoas {
  colaboradores: PessoaParaConversa[]
  prestadores: PessoaParaConversa[]
  postos: Posto[]
}

/**
 * Provider records with juntadaEm filled in are dropped before the list is built.
 */
function lerPessoas(hoje: string, acervo: Acervo): Pessoas {
  const postos = acervo<Posto>('postos')
  const fichas = acervo<Funcionario>('funcionarios')
  return {
    postos,
    colaboradores: colaboradoresParaConversa(fichas, acervo<Lotacao>('escalas'), hoje, postos).pessoas,
    prestadores: prestadoresParaConversa(acervo<Prestador>('prestadores').filter(({ juntadaEm }) => !juntadaEm)),
  }
}

/** O do posto com mais gente, em que duas pessoas ainda não foram convidadas, e o das diárias de eventos. */
function gruposDeExemplo({ colaboradores, prestadores, postos }: Pessoas, agora: number): GrupoDoWhatsAppQr[] {
  const doPosto = (id: string) => colaboradores.filter(({ postoIds }) => postoIds.includes(id))
  // Sorts a copy, because sort works in place and would reorder the array that `postos` still
  // refers to. Ties keep their original order, and with no posts the result is undefined.
  const posto = [...postos].sort((a, b) => doPosto(b.id).length - doPosto(a.id).length)[0]
  // The guest list below drops the last two people before capping at twelve: 9 people give 7
  // guests, 20 give 12, and 2 or fewer give none.
  const daqui = posto ? doPosto(posto.id) : []
  const comum = { criadoPor: operacoes.nome, reserva: { estado: 'ok' } } as const
  // The post's group comes first when there is a post. The other group is always added, so the
  // list has at least one item, and the code that reads grupos[0] relies on that.
  return [
    ...(posto
      ? [
          {
            ...comum,
            ...({ id: 'grupo-de-exemplo-posto', tipo: 'trabalho', modo: 'manual', classe: 'funcionario' } as const),
            nome: `Equipe ${posto.nome}`,
            descricao: 'Avisos do dia a dia do posto.',
            postoId: posto.id,
            publico: { posto: posto.id },
            convidados: convidadosDe(daqui.slice(0, -2).slice(0, 12), agora),
            jid: 'ensaio-posto@grupo',
            link: 'https://ensaio.invalid/grupo/posto',
            criadoEm: iso(agora - 6 * DIA),
          },
        ]
      : []),
    {
      ...comum,
      id: 'grupo-de-exemplo-vagas',
      tipo: 'vagas',
      modo: 'manual',
      classe: 'prestador',
      nome: 'Diárias de eventos',
      descricao: 'Avisos de oportunidades de diária em eventos. Só a empresa escreve aqui.',
      convidados: convidadosDe(prestadores.filter(({ situacao }) => situacao === 'Ativo').slice(0, 10), agora),
      jid: 'ensaio-vagas@grupo',
      link: 'https://ensaio.invalid/grupo/vagas',
      criadoEm: iso(agora - 12 * DIA),
    },
  ]
}

/**
 * Hours may be fractional to keep a sequence in order: the code is generated at 53.5 hours back,
 * the computer paired at 53.4, the QR seen at 53.2 and the number connected at 53.
 */
function historicoDeExemplo(agora: number): RegistroDaConexao[] {
  const linhas: [
    haHoras: number,
    quem: { uid: string; nome: string },
    acao: string,
    resto?: Partial<RegistroDaConexao>,
  ][] = [
    [5, admin, 'ritmo', { detalhe: 'De 90 a 240 segundos, até 20 por hora' }],
    [
      29,
      rh,
      'desparear',
      { resultado: 'recusado', motivo: 'Só quem está na lista de responsáveis mexe nesta conexão.' },
    ],
    [53, { uid: '', nome: 'RECEPCAO-01' }, 'numero', { detalhe: 'Conectado · final 4321' }],
    [53.2, admin, 'qr'],
    [53.4, { uid: '', nome: 'RECEPCAO-01' }, 'pareado', { detalhe: 'RECEPCAO-01' }],
    [53.5, admin, 'parear'],
    [150, admin, 'definirReserva', { detalhe: 'Final 8800' }],
  ]
  // `resto` is spread last so that a row can replace the default "feito", as the refused unpairing
  // does.
  return linhas.map(([haHoras, quem, acao, resto], i) => ({
    ...SO_ADMIN,
    id: `conexao-exemplo-${i}`,
    em: iso(agora - haHoras * HORA),
    acao,
    resultado: 'feito',
    quemUid: quem.uid,
    quemNome: quem.nome,
    ...resto,
  }))
}

export const parte: ParteDaDemonstracao = {
  depoisDe: ['cadastro', 'escalas', 'escalas/postos', 'eventos', 'comunicacao'],
  gerar(hoje, acervo) {
    // Never later than the end of the requested day: for a past day the samples end with that day,
    // and for today they end now.
    const antes = Math.min(Date.now(), fimDoDiaNoFuso(hoje)!)
    // Rounds down to the whole minute, so two runs within the same minute give identical dates.
    const agora = antes - (antes % MINUTO)
    const pessoas = lerPessoas(hoje, acervo)
    const comCelular = pessoas.colaboradores.filter(({ conversaChave }) => conversaChave)
    // At most 8 + 2 = 10 contacts, which is what lets CASOS[i] be read below without a check. With
    // fewer employees available, the providers move up to earlier cases and the last cases go
    // unused.
    const contatos = [
      ...comCelular.slice(70, 70 + CASOS.length - 2).map(contatoDa),
      ...pessoas.prestadores
        .filter(({ conversaChave }) => conversaChave)
        .slice(5, 7)
        .map(contatoDa),
    ]
    const grupos = gruposDeExemplo(pessoas, agora)
    const doGrupo = ({ jid = '', nome }: GrupoDoWhatsAppQr): Contato => ({
      id: idDaConversaDoGrupo(jid),
      jid,
      nome,
      grupo: true,
    })
    const semNumero: Contato = { id: idSemNumero('BR.7781'), jid: 'BR.7781@oculto', nome: 'Visitante da portaria' }
    // Os convites do grupo do posto que ficaram por resolver.
    const convidados = Object.entries(grupos[0]!.convidados)
    // Looks for the first guest in each of the two states. In the cycle they sit at indexes 4 and
    // 6, so a group with fewer than seven guests may lack one or both, and the queue then gets
    // fewer items.
    const porResolver = (['incerta', 'erro'] as const).flatMap((estado, i): ItemDeSaidaDoConector[] => {
      const [chave, convidado] = convidados.find(([, { situacao }]) => situacao === estado) ?? []
      if (!chave || !convidado) return []
      // Changes the guest object that the group itself holds, so group and queue point to each
      // other. It must happen before the group documents are built in the return below.
      convidado.itemId = `fila-exemplo-${i}`
      return [
        {
          ...SO_ADMIN,
          id: convidado.itemId,
          tipo: 'convite',
          envio: 'massa',
          estado,
          grupoId: grupos[0]!.id,
          convidado: chave,
          nome: convidado.nome,
          motivo: convidado.motivo ?? 'O computador levou o pedido e não disse o que houve.',
          criadoEm: iso(agora - (20 + i) * HORA),
          tomadoEm: iso(agora - (19 + i) * HORA),
        },
      ]
    })
    // The state's pairing time, 53.4 hours back, and its final number repeat what the history
    // tells, so a change in one has to be made in the other. The group conversations end 22 and
    // 422 minutes back, from 22 + i * 400.
    return [
      documento('wa_qr_gestores', {
        id: 'atual',
        uids: [],
        pessoas: {},
        veem: ['admin'],
      } satisfies ResponsaveisDaConexao),
      documento('wa_qr_ajustes', { id: 'atual', reserva: '5521980008800', ritmo: ritmoPadrao }),
      documento('wa_qr_estado', {
        id: 'atual',
        ensaio: true,
        estado: 'conectado',
        numeroFinal: '4321',
        computador: 'RECEPCAO-01',
        pareadoEm: iso(agora - 53.4 * HORA),
        pulsoEm: iso(agora),
        reserva: { final: '8800' },
        ritmo: ritmoPadrao,
      } satisfies EstadoDoConector),
      ...contatos.flatMap((contato, i) => conversaDoCaso(CASOS[i]!, contato, agora)),
      ...conversaDoCaso({ haMin: 15, falas: ['> Boa tarde, a entrega pode subir?'], porLer: 1 }, semNumero, agora),
      ...grupos.flatMap((grupo, i) =>
        conversaDoCaso(
          { haMin: 22 + i * 400, falas: ['< Bem-vindos! Este grupo é só para avisos.', '> Obrigado!'] },
          doGrupo(grupo),
          agora,
        ),
      ),
      ...grupos.map(grupo => documento('wa_qr_grupos', grupo)),
      ...historicoDeExemplo(agora).map(registro => documento('wa_qr_log', registro)),
      ...porResolver.map(item => documento('wa_qr_fila', item)),
    ]
  },
}
