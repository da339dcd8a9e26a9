/*
 * Answers the requests made through the customer's link, from asking for the code to giving the
 * baixa. The gate's own requests and the baixa form one union, and `atenderNoPortao` receives a
 * callback that says who may enter and how to build the report. A baixa goes through the gate as
 * an opening and is written just before the report is read. `paraOCliente` chooses the fields that
 * leave the server.
 */
import { recusarSe } from '@nuvem/comum/erros'
import type { Banco } from '@nuvem/servidor/banco'
import { type ContextoPublico, funcaoPublica, quemTemLink } from '@nuvem/servidor/funcoes/funcao'
import type { DestinoDoLink } from '@nuvem/servidor/links'
import { z } from 'zod'
import { atenderNoPortao, PedidoAoPortao } from '@/campo/acompanhar/servidor/portaoDoRelatorio'
import { agoraEmISO } from '@/data/calendario/fuso'
import { comPadroes } from '@/shell/identidade/identidade'
import { marcaDaIdentidade } from '@/shell/identidade/marcaDaIdentidade'
import { normalizarEscolta } from '../../escolta/normalizar'
import { caminhoDaEscolta } from '../../escolta/servidor/abrirEscolta'
import type { AlertaDeEscolta, BaixaDaEscolta, Escolta } from '../../escolta/tipos'
import { type BaixaDoCliente, faltasDaBaixa, recusaDaBaixa } from '../baixa'
import { type AcompanhamentoDaEscolta, caminhoDoAcompanhamento, FINALIDADE_DA_ESCOLTA } from './acompanhamento'
import { conferirContraSenha } from './contraSenha'

/**
 * Asks for nothing but `ler`, so the same reading serves the database and a transaction. A mission
 * that does not exist comes back as null.
 */
async function lerMissao(fonte: Pick<Banco, 'ler'>, { ambiente, alvo }: DestinoDoLink): Promise<Escolta | null> {
  const guardada = await fonte.ler<Escolta>(caminhoDaEscolta(ambiente, alvo))
  return guardada && normalizarEscolta(guardada, alvo)
}

/**
 * The order goes from cheap to costly: what was typed, the state of the mission, the
 * counter-password, and then the writing.
 */
async function darBaixa({ banco }: ContextoPublico, destino: DestinoDoLink, pedida: BaixaDoCliente): Promise<void> {
  const conferir = (missao: Escolta | null) => missao && recusarSe(recusaDaBaixa(missao, 'cliente'))
  recusarSe(faltasDaBaixa(pedida)[0])
  // Antes da contra-senha: uma missão que não espera a baixa não conta erros.
  conferir(await lerMissao(banco, destino))
  // This runs a transaction of its own and a password comparison, so it stays outside the one
  // below.
  await conferirContraSenha(banco, destino, pedida.contraSenha)
  const { nome, documento, assinaturaPng } = pedida
  await banco.transacao(async t => {
    // The mission is read again because it may have changed during the password check; a baixa
    // given meanwhile is refused instead of overwritten.
    conferir(await lerMissao(t, destino))
    const baixa: BaixaDaEscolta = {
      por: 'cliente',
      nome,
      documento,
      assinaturaPng,
      em: agoraEmISO(),
      observacao: '',
      relatorioEnviado: false,
    }
    t.atualizar(caminhoDaEscolta(destino.ambiente, destino.alvo), { baixa })
  })
}

/** Só o que interessa a quem contratou: nem a guarnição, nem as armas, nem por onde ela volta. */
async function paraOCliente({ banco }: ContextoPublico, destino: DestinoDoLink) {
  const raiz = `orgs/${destino.ambiente}`
  // The three readings do not depend on one another, so they run together.
  const [missao, identidade, alertas] = await Promise.all([
    lerMissao(banco, destino),
    banco.ler(`${raiz}/config/layout`),
    banco.buscar<AlertaDeEscolta>(`${raiz}/escoltas_alertas`, { filtros: [['escoltaId', '==', destino.alvo]] }),
  ])
  // The mission's `destino` is renamed because the parameter of that name is the target of the
  // link. The `!` rests on `executar`, which hands over `montar` after finding the mission.
  const { codigo, status, clienteNome, carga, origem, destino: ate, pontos, pontosCumpridos, ultimaPosicao } = missao!
  const { saidaPrevista, iniciadaEm, entregueEm, encerradaEm, baixaPeloCliente, baixa } = missao!
  // Alerts without a response time drop out, but a 0 stays: null, 40 and 0 give [40, 0], and so a
  // maximum of 40.
  const respostas = alertas.flatMap(({ tempoRespostaS }) => tempoRespostaS ?? [])
  // The position is sent while the mission is 'em_rota' and not afterwards. Of the baixa go the
  // author's kind, name and time, without the document or the signature. With no answered alert
  // the response time is null, since `Math.max` of nothing would be -Infinity.
  return {
    marca: marcaDaIdentidade(comPadroes(identidade)),
    codigo,
    status,
    clienteNome,
    carga: carga.descricao,
    origem,
    destino: ate,
    posicao:
      status === 'em_rota' && ultimaPosicao
        ? { lat: ultimaPosicao.lat, lng: ultimaPosicao.lng, em: ultimaPosicao.em }
        : null,
    pontos: pontos.map(({ id, nome, endereco }) => ({
      id,
      nome: nome || endereco,
      cumprido: pontosCumpridos.includes(id),
    })),
    saidaPrevista,
    iniciadaEm,
    entregueEm,
    encerradaEm,
    /** A mais demorada da central a um alerta desta viagem. */
    respostaDaCentralS: respostas.length ? Math.max(...respostas) : null,
    baixaPeloCliente,
    baixa: baixa && { por: baixa.por, nome: baixa.nome, em: baixa.em },
    podeDarBaixa: !recusaDaBaixa(missao!, 'cliente'),
  }
}

export type EscoltaParaOCliente = Awaited<ReturnType<typeof paraOCliente>>

/**
 * Empty texts pass this schema on purpose of the flow: `faltasDaBaixa` answers them with its own
 * phrases. The signature may take 200,000 characters, which leaves about 62,000 bytes of the
 * 262,144 allowed in the body for everything else.
 */
const PedidoDeBaixa = z.object({
  acao: z.literal('baixa'),
  token: z.string().max(100),
  sessao: z.string().min(1).max(100),
  nome: z.string().trim().max(200),
  documento: z.string().trim().max(40),
  assinaturaPng: z.string().max(200_000),
  contraSenha: z.string().trim().max(40),
})

export default funcaoPublica({
  entrada: z.discriminatedUnion('acao', [...PedidoAoPortao.options, PedidoDeBaixa]),
  /** A assinatura desenhada. */
  corpoMaximo: 256 * 1024,
  quemManda: quemTemLink(FINALIDADE_DA_ESCOLTA),
  executar: (pedido, contexto) => {
    // Dar a baixa é abrir a página de novo, com mais uma coisa a fazer no caminho: o portão confere as duas do mesmo jeito.
    const aoPortao = pedido.acao === 'baixa' ? { ...pedido, acao: 'abrir' as const } : pedido
    // `montar` is handed to the gate and not run here, so a baixa is written only if the gate
    // calls it.
    return atenderNoPortao(contexto, FINALIDADE_DA_ESCOLTA, aoPortao, async destino => {
      const [missao, acompanhamento] = await Promise.all([
        lerMissao(contexto.banco, destino),
        contexto.banco.ler<AcompanhamentoDaEscolta>(caminhoDoAcompanhamento(destino.ambiente, destino.alvo)),
      ])
      // Null tells the gate that the link's mission does not exist.
      if (!missao) return null
      const emails = acompanhamento?.emails ?? []
      return {
        // Com uma lista da missão, só ela vale.
        quem: { clienteId: emails.length ? null : missao.clienteId, envio: 'operacoes.escolta', emails },
        // The baixa has to be written before the reading, so that the answer already shows it. If
        // it is refused, the error ends the request and no report is built.
        montar: async () => {
          if (pedido.acao === 'baixa') await darBaixa(contexto, destino, pedido)
          return paraOCliente(contexto, destino)
        },
      }
    })
  },
})
