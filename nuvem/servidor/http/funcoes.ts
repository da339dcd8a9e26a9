import type { Readable } from 'node:stream'
import type { FastifyInstance, FastifyReply, FastifyRequest } from 'fastify'
import type { z } from 'zod'
import { ErroDaNuvem } from '../../comum/erros'
import { lerJsonDeFora } from '../../comum/json'
import { MENSAGEM_DE_UM_ESTRANHO } from '../../comum/protocolo'
import { rotaDaFuncao } from '../../comum/rotas'
import { conferirDadosCrus, decodificar, ehMapa } from '../../comum/valores'
import type { Casa, EnderecoWeb, Funcao } from '../funcoes/funcao'
import { carregarTodos, type ModulosDasSalas, procuraDeFuncoes } from '../funcoes/registro'
import { umaVezNoPedido } from '../funcoes/umaVez'
import { Tentativas } from '../tentativas'
import { comQuemPediu, receberCorpo, recusarEstranho } from './pedido'

const CORPO_DE_QUEM_ENTROU = 10 * 1_048_576
const JANELA_POR_PESSOA_MS = 600_000
const chamadasPorPessoa = new WeakMap<Funcao, Tentativas>()

function contarChamada(funcao: Funcao, uid: string): void {
  if (!funcao.porPessoa) return
  const chamadas =
    chamadasPorPessoa.get(funcao) ?? new Tentativas(funcao.porPessoa, JANELA_POR_PESSOA_MS, 'resource-exhausted')
  chamadasPorPessoa.set(funcao, chamadas)
  chamadas.contar(uid)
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
  falta.code === 'too_big' && falta.origin === 'string'
    ? `Um dos textos ficou longo demais: aqui cabem até ${falta.maximum} letras. Encurte-o e tente de novo.`
    : ''

async function chamar(casa: Casa, nome: string, funcao: Funcao, pedido: Pedido): Promise<unknown> {
  const { entrada, quem, soLe, corpoMaximo, executar } = funcao
  const bytes = await receberCorpo(pedido.body, async () => {
    if (!quem) return corpoMaximo ?? MENSAGEM_DE_UM_ESTRANHO
    await recusarEstranho(casa, pedido)
    return corpoMaximo ?? CORPO_DE_QUEM_ENTROU
  })
  const { data, ambiente } = lerCorpo(bytes)
  const conferir = () => {
    const lida = entrada.safeParse(data, { error: fraseDaFalta })
    if (lida.success) return lida.data
    const onde = lida.error.issues.map(({ path, message }) => ({ campo: path.join('.'), mensagem: message }))
    throw new ErroDaNuvem('invalid-argument', 'Confira os dados enviados.', onde)
  }
  const rodar = (contexto: object) =>
    executar(conferir() as never, { ...casa, ...deQuemPede(pedido), ...contexto } as never)
  if (!quem) return rodar({})
  return comQuemPediu(casa, pedido, ambiente, (ator, sessao) => {
    if (!quem(ator) || (ator.soOlha && !soLe))
      throw new ErroDaNuvem('permission-denied', 'Seu acesso não permite fazer isto.')
    contarChamada(funcao, ator.uid)
    const banco = casa.banco.emNomeDe(ator)
    const umaVez = umaVezNoPedido(banco, { ambiente: ator.orgId, uid: ator.uid, funcao: nome, entrada: data })
    const lerArquivo = (caminho: string) => casa.arquivos.bytesPara(ator, caminho)
    return rodar({ ator, sessao, banco, umaVez, lerArquivo })
  })
}

async function atender(
  casa: Casa,
  { metodos, corpoMaximo = MENSAGEM_DE_UM_ESTRANHO, executar }: EnderecoWeb,
  pedido: Pedido,
  resposta: FastifyReply,
): Promise<unknown> {
  if (!metodos.includes(pedido.method as 'GET'))
    throw new ErroDaNuvem('not-found', 'Este endereço não aceita este tipo de pedido.')
  const base = `${pedido.protocol}://${pedido.host}`
  const url = URL.canParse(pedido.url, base) && new URL(pedido.url, base)
  if (!url || url.username || url.password) throw new ErroDaNuvem('invalid-argument', 'O pedido está malformado.')
  const body = pedido.method === 'POST' && new Uint8Array(await receberCorpo(pedido.body, async () => corpoMaximo))
  const cabecalhos = Object.entries(pedido.headers).flatMap(([nome, valor]) =>
    [valor ?? []].flat().map((v): [string, string] => [nome, v]),
  )
  const dada = await executar(new Request(url, { method: pedido.method, headers: cabecalhos, ...(body && { body }) }), {
    ...casa,
    ...deQuemPede(pedido),
  })
  // Entregue inteira, a resposta perderia a situação e os cabeçalhos ao passar pela compressão.
  for (const [nome, valor] of dada.headers) resposta.header(nome, valor)
  return resposta.code(dada.status).send(dada.body ?? undefined)
}

export async function rotasDeFuncoes(app: FastifyInstance, casa: Casa, modulos: ModulosDasSalas): Promise<void> {
  const acharFuncao = procuraDeFuncoes(modulos)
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
        if (achada.especie === 'endereco') return casa.uso.medir(nome, () => atender(casa, achada, pedido, resposta))
        const dada = await casa.uso.medir(nome, () => chamar(casa, nome, achada, pedido))
        return resposta.header('cache-control', 'no-store').send({ data: dada ?? null })
      },
    })
    for (const [nome, endereco] of rotas) {
      if (!endereco.caminho) throw new Error(`A rota "${nome}" não diz o caminho dela.`)
      dentro.route<{ Body: Readable | undefined }>({
        method: [...endereco.metodos],
        url: endereco.caminho,
        handler: (pedido, resposta) => casa.uso.medir(nome, () => atender(casa, endereco, pedido, resposta)),
      })
    }
  })
}
