import type { Readable } from 'node:stream'
import type { FastifyInstance, FastifyReply, FastifyRequest } from 'fastify'
import type { z } from 'zod'
import { ErroDaNuvem } from '../../comum/erros'
import { lerJsonDeFora } from '../../comum/json'
import { CABECALHO_DO_NUMERO, CABECALHO_DO_PASSE, rotaDaFuncao } from '../../comum/rotas'
import { conferirDadosCrus, decodificar, ehMapa } from '../../comum/valores'
import type { EnderecoWeb, Funcao, Meios } from '../funcoes/funcao'
import { queAvisam } from '../funcoes/queAvisam'
import { carregarTodos, type ModulosDasSalas, procuraDeFuncoes } from '../funcoes/registro'
import { umaVezNoPedido } from '../funcoes/umaVez'
import { linkInvalido } from '../links'
import { Partilha } from '../partilha'
import type { Ator } from '../salas'
import { resumoDe } from '../segredos'
import { Tentativas } from '../tentativas'
import { fraseDoTextoComprido, recusarTextosCompridos } from '../textosCompridos'
import { AtosRecentes } from './atosRecentes'
import { conferirQuemManda, Estranhos } from './estranhos'
import { comQuemPediu, receberCorpo, recusarEstranho } from './pedido'

const CORPO_DE_QUEM_ENTROU = 10 * 1_048_576
/** Muito mais do que uma página manda de uma vez; sem isto, uma pessoa só enchia a memória do servidor. */
const memoria = new Partilha(120 * CORPO_DE_QUEM_ENTROU, 12 * CORPO_DE_QUEM_ENTROU)
/** A quem assina por um link responde-se com o papel inteiro: a logo da empresa, e os desenhos de quem assinou. */
const MAIOR_RESPOSTA_A_UM_ESTRANHO = 524_288
const MEMORIA_DE_ESTRANHOS = 64 * 1_048_576
const JANELA_POR_PESSOA_MS = 600_000
const chamadasPorPessoa = new WeakMap<Funcao, Tentativas>()

function contarChamada(funcao: Funcao, uid: string, entrada: never): void {
  if (!funcao.porPessoa) return
  const chamadas =
    chamadasPorPessoa.get(funcao) ?? new Tentativas(funcao.porPessoa, JANELA_POR_PESSOA_MS, 'resource-exhausted')
  chamadasPorPessoa.set(funcao, chamadas)
  chamadas.contar(uid, funcao.gasta?.(entrada))
}

type Pedido = FastifyRequest<{ Body: Readable | undefined }>

const deQuemPede = ({ ip, headers }: Pedido) => ({ origem: ip, navegador: headers['user-agent']?.slice(0, 400) })

function lerCorpo(bytes: Buffer): { data: unknown; ambiente?: string } {
  const corpo = lerJsonDeFora(bytes.toString())
  if (!ehMapa(corpo) || (corpo.ambiente !== undefined && typeof corpo.ambiente !== 'string'))
    throw new ErroDaNuvem('invalid-argument', 'O pedido está malformado.')
  conferirDadosCrus(corpo.data, false)
  return { data: decodificar(corpo.data ?? {}), ...(corpo.ambiente === undefined ? {} : { ambiente: corpo.ambiente }) }
}

/** O que a entrada da função não diz com as suas palavras. Sem frase, a página fala por si. */
const fraseDaFalta: z.core.$ZodErrorMap = falta =>
  falta.code === 'too_big' && falta.origin === 'string' ? fraseDoTextoComprido(falta.maximum) : ''

function lerEntrada({ entrada, longos }: Funcao, data: unknown): never {
  recusarTextosCompridos(data, longos)
  const lida = entrada.safeParse(data, { error: fraseDaFalta })
  if (lida.success) return lida.data as never
  const onde = lida.error.issues.map(({ path, message }) => ({ campo: path.join('.'), mensagem: message }))
  throw new ErroDaNuvem('invalid-argument', 'Confira os dados enviados.', onde)
}

const comoTexto = (data: unknown): string => JSON.stringify({ data: data ?? null })

/** Com que número a página pede isto; sem resposta, ela repete o pedido com o mesmo. */
function numeroDoAto({ headers }: Pedido, nome: string): string | null {
  const numero = headers[CABECALHO_DO_NUMERO]
  return typeof numero === 'string' && /^\w{16,40}$/.test(numero) ? `${nome}/${numero}` : null
}

/** O número só vale para a conta e para a função com que veio: ninguém ouve o que se respondeu a outro. */
function chaveDoAto(pedido: Pedido, { orgId, uid }: Ator, nome: string): string | null {
  const numero = numeroDoAto(pedido, nome)
  return numero && [orgId, uid, numero].join('/')
}

/** O que é o mesmo para todos os pedidos. */
interface Atendimento {
  meios: Meios
  estranhos: Estranhos
  atos: AtosRecentes
  /** À parte, ou um estranho faria esquecer o que se respondeu a quem entrou. */
  atosDeEstranhos: AtosRecentes
}

/**
 * Quem não tem conta também repete o que ninguém lhe respondeu. Só ouve a resposta de antes quem sabe o pedido inteiro: nela pode
 * ir a sessão que um código abriu.
 */
function chamarSemConta(
  { meios, estranhos, atosDeEstranhos: atos }: Atendimento,
  nome: string,
  funcao: Funcao,
  pedido: Pedido,
): Promise<string> {
  const { corpoMaximo, quemManda, executar } = funcao
  const contexto = { ...meios, ...deQuemPede(pedido) }
  const numero = numeroDoAto(pedido, nome)
  const passe = pedido.headers[CABECALHO_DO_PASSE]
  const prova = typeof passe === 'string' ? passe : null
  // O link que serve uma vez já não abre a porta ao mesmo pedido que o gastou.
  const repete = () => numero !== null && atos.lembra(`${numero}/`)
  const conferir = quemManda && (async (dita: string) => repete() || quemManda(dita, contexto))
  const porta =
    quemManda &&
    (async () => {
      if (prova === null) throw linkInvalido()
      await conferirQuemManda(quemManda, prova, contexto)
    })
  return estranhos.receber({ fluxo: pedido.body, corpoMaximo, quemManda: conferir, prova, contexto }, corpo => {
    const fazer = async (aoMudar: () => void) => {
      const servicos = { ...queAvisam(meios, aoMudar), banco: meios.banco.avisando(aoMudar) }
      return comoTexto(await executar(lerEntrada(funcao, lerCorpo(corpo).data), { ...contexto, ...servicos } as never))
    }
    const chave = numero && `${numero}/${resumoDe(corpo)}`
    return atos.responder(chave, fazer, () => pedido.raw.socket.destroyed, porta)
  })
}

/** A resposta, já em texto. */
async function chamar(atendimento: Atendimento, nome: string, funcao: Funcao, pedido: Pedido): Promise<string> {
  const { meios, atos } = atendimento
  const { quem, naParede, corpoMaximo, executar } = funcao
  if (!quem) return chamarSemConta(atendimento, nome, funcao, pedido)
  const contextoPublico = { ...meios, ...deQuemPede(pedido) }
  let uid = ''
  const maximo = async () => {
    uid = await recusarEstranho(meios, pedido)
    return corpoMaximo ?? CORPO_DE_QUEM_ENTROU
  }
  return memoria.emprestar(
    () => uid,
    async guardar => {
      const { data, ambiente } = lerCorpo(await receberCorpo(pedido.body, maximo, guardar))
      return comQuemPediu(meios, pedido, ambiente, (ator, sessao) => {
        if (!quem(ator) || (ator.soOlha && !naParede))
          throw new ErroDaNuvem('permission-denied', 'Seu acesso não permite fazer isto.')
        const fazer = async (aoMudar: () => void) => {
          const entrada = lerEntrada(funcao, data)
          contarChamada(funcao, ator.uid, entrada)
          const banco = meios.banco.emNomeDe(ator).avisando(aoMudar)
          const umaVez = umaVezNoPedido(banco, { ambiente: ator.orgId, uid: ator.uid, funcao: nome, entrada: data })
          const lerArquivo = (caminho: string) => meios.arquivos.bytesPara(ator, caminho)
          const servicos = queAvisam(meios, aoMudar)
          const contexto = { ...contextoPublico, ...servicos, ator, sessao, banco, umaVez, lerArquivo }
          return comoTexto(await executar(entrada, contexto as never))
        }
        return atos.responder(chaveDoAto(pedido, ator, nome), fazer, () => pedido.raw.socket.destroyed)
      })
    },
  )
}

async function atender(
  { meios, estranhos }: Atendimento,
  { metodos, corpoMaximo, quemManda, executar }: EnderecoWeb,
  pedido: Pedido,
  resposta: FastifyReply,
): Promise<unknown> {
  if (!metodos.includes(pedido.method as 'GET'))
    throw new ErroDaNuvem('not-found', 'Este endereço não aceita este tipo de pedido.')
  const base = `${pedido.protocol}://${pedido.host}`
  const url = URL.canParse(pedido.url, base) && new URL(pedido.url, base)
  if (!url || url.username || url.password) throw new ErroDaNuvem('invalid-argument', 'O pedido está malformado.')
  const cabecalhos = Object.entries(pedido.headers).flatMap(([nome, valor]) =>
    [valor ?? []].flat().map((v): [string, string] => [nome, v]),
  )
  const prova = new Request(url, { method: pedido.method, headers: cabecalhos })
  const contexto = { ...meios, ...deQuemPede(pedido) }
  if (pedido.method !== 'POST') return resposta.send(await executar(prova, contexto))
  const dada = await estranhos.receber({ fluxo: pedido.body, corpoMaximo, quemManda, prova, contexto }, corpo =>
    executar(new Request(prova, { body: new Uint8Array(corpo) }), contexto),
  )
  return resposta.send(dada)
}

export async function rotasDeFuncoes(app: FastifyInstance, meios: Meios, modulos: ModulosDasSalas): Promise<void> {
  const acharFuncao = procuraDeFuncoes(modulos)
  const atosDeEstranhos = new AtosRecentes(MEMORIA_DE_ESTRANHOS, MAIOR_RESPOSTA_A_UM_ESTRANHO)
  const atendimento = { meios, estranhos: new Estranhos(), atos: new AtosRecentes(), atosDeEstranhos }
  // Antes do registro, que tem dez segundos para acabar: num computador ocupado, carregá-las leva mais.
  const rotas = await carregarTodos(modulos.rotas)
  await app.register(async dentro => {
    // Quem avisa de fora assina os bytes do aviso: eles têm de chegar como vieram.
    dentro.removeAllContentTypeParsers()
    dentro.addContentTypeParser('*', (_, corpo, pronto) => pronto(null, corpo))
    dentro.route<{ Params: { nome: string }; Body: Readable | undefined }>({
      method: ['GET', 'POST'],
      url: decodeURIComponent(rotaDaFuncao(':nome')),
      handler: async (pedido, resposta) => {
        const { nome } = pedido.params
        const achada = await acharFuncao(nome)
        if (achada.especie === 'endereco')
          return meios.uso.medir(nome, () => atender(atendimento, achada, pedido, resposta))
        const dada = await meios.uso.medir(nome, () => chamar(atendimento, nome, achada, pedido))
        return resposta.header('cache-control', 'no-store').type('application/json; charset=utf-8').send(dada)
      },
    })
    for (const [nome, endereco] of rotas) {
      if (!endereco.caminho) throw new Error(`A rota "${nome}" não diz o caminho dela.`)
      dentro.route<{ Body: Readable | undefined }>({
        method: [...endereco.metodos],
        url: endereco.caminho,
        handler: (pedido, resposta) => meios.uso.medir(nome, () => atender(atendimento, endereco, pedido, resposta)),
      })
    }
  })
}
