/*
 * Generates example support requests with their conversations, dated backwards from the present so
 * that they look recent. A fixed table of cases is expanded by gerar into one request document and
 * one document per line of conversation, with the image bytes travelling beside the message that
 * cites them. Ids come from the environment and the position in the table, and the request takes
 * its last date from its last message.
 */
import { fimDoDiaNoFuso, paraISO } from '@/data/calendario/fuso'
import { fotoDeExemplo } from '@/data/demonstracao/foto'
import { type DocumentoDeExemplo, documento, type ParteDaDemonstracao } from '@/data/demonstracao/partes'
import { QUEM_ENTRA } from '@/data/demonstracao/quemEntra'
import { pastaDeQuemEnvia } from './pastaDosAnexos'
import type { Categoria, Urgencia } from './situacoes'
import type { MensagemDoSuporte, PedidoDeSuporte, SituacaoDoPedido } from './tipos'

const HORA = 3_600_000
const { rh, financeiro, operacoes, admin } = QUEM_ENTRA

interface Caso {
  de: { uid: string; nome: string }
  assunto: string
  categoria: Categoria
  urgencia?: Urgencia
  situacao: SituacaoDoPedido
  /**
   * Hours between the last line of the conversation and the reference time: 0.4 is 24 minutes ago.
   */
  haHoras: number
  /** ">" é o cliente, "<" a equipe da plataforma. */
  falas: readonly `${'>' | '<'} ${string}`[]
  porLer?: true
  comImagem?: true
}

/**
 * The order matters: position gives both the id and the number, so the first case is exemplo-1
 * with number 1, and inserting one in the middle renumbers those after it. Requests opened through
 * the server start at 101, clear of these.
 */
const CASOS: readonly Caso[] = [
  {
    de: operacoes,
    assunto: 'O tablet novo do Shopping Baía Azul ainda não abre a câmera',
    categoria: 'erro',
    urgencia: 'atrapalha',
    situacao: 'novo',
    haHoras: 0.4,
    falas: [
      '> Chegou hoje e vai para a segunda portaria. O aparelho pede uma permissão que não acho nos ajustes dele.',
    ],
    comImagem: true,
  },
  {
    de: rh,
    assunto: 'Como lançar o aviso prévio trabalhado com redução de 7 dias?',
    categoria: 'duvida',
    situacao: 'aguardando-cliente',
    haHoras: 3,
    falas: [
      '> A pessoa escolheu faltar nos últimos 7 dias. Onde digo isso na rescisão?',
      '< Na Prévia da Folha, abra a pessoa e ponha esses dias como "Ausência abonada". As faltas deixam de descontar. Conseguiu?',
    ],
    porLer: true,
  },
  {
    de: financeiro,
    assunto: 'O extrato do banco chegou sem dois dias',
    categoria: 'dados',
    urgencia: 'atrapalha',
    situacao: 'em-atendimento',
    haHoras: 20,
    falas: [
      '> Faltam os dias 12 e 13 no extrato que o banco mandou.',
      '< Recebemos. Estamos vendo com o banco se ele os enviou.',
      '> Obrigado. Preciso fechar a conciliação até sexta.',
    ],
  },
  {
    de: admin,
    assunto: 'Acesso para a nova supervisora',
    categoria: 'acesso',
    situacao: 'resolvido',
    haHoras: 5 * 24,
    falas: [
      '> Criei o acesso, mas ela só vê os postos de um cliente.',
      '< O grupo dela limita os clientes. Tire o limite em "Usuários", no grupo "Operações".',
      '> Resolvido!',
      '< Que bom. Fechamos este pedido; é só escrever aqui se precisar de novo.',
    ],
  },
  {
    de: rh,
    assunto: 'Sugestão: aniversariantes do mês numa lista para imprimir',
    categoria: 'sugestao',
    situacao: 'resolvido',
    haHoras: 12 * 24,
    falas: ['> Hoje copiamos os nomes à mão para o mural.', '< Boa ideia, anotada para uma próxima versão.'],
  },
]

export const parte: ParteDaDemonstracao = {
  gerar(hoje, _, ambiente) {
    // Stops at the end of the given day, so a demonstration set in the past has no conversation
    // dated after it.
    const agora = Math.min(Date.now(), fimDoDiaNoFuso(hoje)!)
    // Rounds down to the whole minute: 10:42:37 becomes 10:42:00.
    const minuto = agora - (agora % 60_000)
    // What stays in caso is the subject, the category and the urgency where given. The fields
    // pulled out need converting or are not part of the stored request.
    return CASOS.flatMap(({ de, falas, haHoras, situacao, comImagem, porLer, ...caso }, i): DocumentoDeExemplo[] => {
      // A coleção é de todos os ambientes, e cada um pode ter a sua demonstração.
      const id = `${ambiente}-exemplo-${i + 1}`
      const doPedido = { orgId: ambiente, autorUid: de.uid }
      const fim = minuto - haHoras * HORA
      // Lines are 0.6 hours, or 36 minutes, apart, counted back from fim. With four lines they
      // fall 108, 72, 36 and 0 minutes before it. slice(2) removes the side mark and the space
      // after it.
      const mensagens = falas.map((fala, n): MensagemDoSuporte => {
        const doCliente = fala.startsWith('>')
        // Follows the folder rule for real uploads, under the uid of whoever opened the request.
        // The path is used just for the first line of a case with comImagem.
        const caminho = `${pastaDeQuemEnvia(de.uid)}${id}-tela.png`
        return {
          id: `${id}-${n + 1}`,
          pedidoId: id,
          ...doPedido,
          lado: doCliente ? 'empresa' : 'tarvo',
          deNome: doCliente ? de.nome : 'Camila',
          texto: fala.slice(2),
          anexos: comImagem && n === 0 ? [{ caminho, nome: 'tela do relógio.png', tipo: 'image/png' }] : [],
          em: paraISO(fim - (falas.length - 1 - n) * 0.6 * HORA),
        }
      })
      // Relies on every case having at least one line.
      const ultimaMensagemEm = mensagens.at(-1)!.em
      // 'normal' comes before the spread so that a case with its own urgency replaces it.
      // resolvidoEm is filled in only for resolved cases, with the time of the last line.
      const pedido: PedidoDeSuporte = {
        id,
        ...doPedido,
        autorNome: de.nome,
        numero: i + 1,
        urgencia: 'normal',
        ...caso,
        situacao,
        resolvidoEm: situacao === 'resolvido' ? ultimaMensagemEm : null,
        ultimaMensagemEm,
        naoLidoPeloCliente: !!porLer,
      }
      // A message without attachments spreads undefined here, which adds no arquivo field. The
      // first case therefore gives two documents, the second of them carrying one image.
      return [
        documento('/pedidos_de_suporte', pedido),
        ...mensagens.map(mensagem => ({
          ...documento('/suporte_mensagens', mensagem),
          ...(mensagem.anexos[0] && {
            arquivo: [{ caminho: mensagem.anexos[0].caminho, bytes: fotoDeExemplo(mensagem.id) }],
          }),
        })),
      ]
    })
  },
}
