/*
 * Serves stored files over HTTP: four POST routes answer JSON about a file or a folder, a GET
 * sends the bytes and a PUT receives them. Requests go through `comAcesso`, which finds out who is
 * asking and gets the rule for the path before the work starts. The exception is a GET with a
 * signature in `s`, checked against the stored file instead. Uploads also draw on a daily
 * allowance per account, reserved before the bytes are stored and settled afterwards.
 */
import type { Readable } from 'node:stream'
import type { FastifyInstance, FastifyReply, FastifyRequest } from 'fastify'
import { z } from 'zod'
import { lugarDoArquivo, type RegraDeArquivos, UM_MEGA } from '../../comum/arquivos'
import { novoId } from '../../comum/caminhos'
import { ErroDaNuvem } from '../../comum/erros'
import { type RotasJson, rotaDoArquivo } from '../../comum/rotas'
import { metadados, semAcesso } from '../arquivos/arquivos'
import type { ArquivoGuardado } from '../arquivos/guardado'
import type { Meios } from '../funcoes/funcao'
import type { Ator } from '../salas'
import { Tentativas } from '../tentativas'
import { comQuemPediu } from './pedido'

const UM_ANO_S = 31_536_000
const UM_DIA_MS = 86_400_000
/** O que nenhum registro cita fica semanas guardado, e um disco cheio para todos os ambientes. */
const ENVIADOS_POR_DIA = 4_096 * UM_MEGA
type RotaDeArquivos = Extract<keyof RotasJson, `/api/arquivos/${string}`>

/**
 * Without a slash `lastIndexOf` gives -1, so the slice starts at 0 and keeps the whole text. The
 * `filename*=UTF-8''` form needs percent-encoding: `a/é.pdf` becomes `%C3%A9.pdf`.
 */
const nomeParaBaixar = (caminho: string): string => encodeURIComponent(caminho.slice(caminho.lastIndexOf('/') + 1))

/** `bytes=10-20`, `bytes=10-` ou `bytes=-20`; vídeos e áudios de alguns aparelhos só tocam assim. */
function trechoPedido(cabecalho: string | undefined, tamanho: number): { start: number; end: number } | null {
  // Several ranges, another unit or no header fail the pattern and leave both parts undefined,
  // which means the whole file.
  const [, de, ate] = /^bytes=(\d*)-(\d*)$/.exec(cabecalho ?? '') ?? []
  if (!de && !ate) return null
  // For 100 bytes, `bytes=-20` gives 80 to 99, and `bytes=-500` starts at 0 instead of going
  // negative.
  const start = de ? Number(de) : Math.max(0, tamanho - Number(ate))
  const end = de && ate ? Math.min(Number(ate), tamanho - 1) : tamanho - 1
  // Null also when nothing is left to send: `bytes=200-` of 100 bytes gives 200 to 99, and the
  // caller then sends the whole file with a 200.
  return start <= end ? { start, end } : null
}

/** Manda os bytes; o que não é imagem, PDF, áudio ou vídeo só se baixa, para nada de fora rodar neste endereço. */
async function mandarArquivo(
  { arquivos, uso }: Pick<Meios, 'arquivos' | 'uso'>,
  guardado: ArquivoGuardado,
  pedido: FastifyRequest,
  resposta: FastifyReply,
  guardar: string,
): Promise<FastifyReply> {
  const { tipo, tamanho, versao, caminho, abreNaPagina } = guardado
  const marca = `"${versao}"`
  const trecho = trechoPedido(pedido.headers.range, tamanho)
  // When the browser already has this version, `&&` stops here: the file isn't opened and `bytes`
  // stays false, which leads to the 304 below.
  const bytes = pedido.headers['if-none-match'] !== marca && (await arquivos.abrir(guardado, trecho ?? undefined))
  uso.agora.storage.operacoes++
  // `end` is inclusive, hence the + 1: 10 to 20 is 11 bytes.
  if (bytes) uso.agora.storage.bytesEnviados += trecho ? trecho.end - trecho.start + 1 : tamanho
  resposta.headers({
    etag: marca,
    'cache-control': guardar,
    'content-type': tipo,
    'content-disposition': `${abreNaPagina ? 'inline' : 'attachment'}; filename*=UTF-8''${nomeParaBaixar(caminho)}`,
    'content-security-policy': "frame-ancestors 'self'",
    'accept-ranges': 'bytes',
  })
  if (!bytes) return resposta.status(304).send()
  if (!trecho) return resposta.header('content-length', tamanho).send(bytes)
  return resposta
    .status(206)
    .headers({
      'content-length': trecho.end - trecho.start + 1,
      'content-range': `bytes ${trecho.start}-${trecho.end}/${tamanho}`,
    })
    .send(bytes)
}

export async function rotasDeArquivos(app: FastifyInstance, meios: Meios): Promise<void> {
  const { arquivos } = meios
  const enviados = new Tentativas(
    ENVIADOS_POR_DIA,
    UM_DIA_MS,
    'resource-exhausted',
    'Esta conta já enviou arquivos demais hoje. Tente de novo amanhã.',
  )
  // `regraPara` is awaited before `trabalho` is called, so a refusal there means the work never
  // starts.
  const comAcesso = <R>(
    pedido: FastifyRequest,
    caminho: string,
    oQue: 'le' | 'escreve',
    trabalho: (ator: Ator, regra: RegraDeArquivos<Ator>) => Promise<R>,
  ) =>
    comQuemPediu(meios, pedido, lugarDoArquivo(caminho).ambiente || undefined, async ator =>
      trabalho(ator, await arquivos.regraPara(ator, caminho, oQue)),
    )

  const registrar = <R extends RotaDeArquivos>(
    rota: R,
    campo: keyof RotasJson[R]['pede'] & string,
    atender: (pedido: FastifyRequest, caminho: string) => Promise<RotasJson[R]['responde']>,
  ): void => {
    // The key is computed, so the type can't prove that the field exists; the check in the handler
    // is what makes the `!` further down hold.
    const corpo = z.object({ [campo]: z.string().max(2_000) })
    app.post(rota, async pedido => {
      const lido = corpo.safeParse(pedido.body)
      if (!lido.success) throw new ErroDaNuvem('invalid-argument', 'O pedido está malformado.')
      return atender(pedido, lido.data[campo]!)
    })
  }

  registrar('/api/arquivos/metadados', 'caminho', (pedido, caminho) =>
    comAcesso(pedido, caminho, 'le', async () => metadados(await arquivos.ler(caminho))),
  )
  registrar('/api/arquivos/endereco', 'caminho', (pedido, caminho) =>
    comAcesso(pedido, caminho, 'le', async (_, { protegida }) => {
      const guardado = await arquivos.ler(caminho)
      // A protected file gets the bare route, with no signature, so every GET of it goes through
      // `comAcesso` again.
      return { url: protegida ? rotaDoArquivo(caminho) : arquivos.endereco(guardado) }
    }),
  )
  registrar('/api/arquivos/apagar', 'caminho', (pedido, caminho) =>
    comAcesso(pedido, caminho, 'escreve', async (ator, regra) => {
      await arquivos.desfazerEnvio(ator, caminho, regra)
      return {}
    }),
  )
  registrar('/api/arquivos/listar', 'prefixo', (pedido, prefixo) =>
    // Pergunta-se por um arquivo da pasta. De um nome que se soubesse, alguém criaria o registro que o abre.
    comAcesso(pedido, `${prefixo}/${novoId()}`, 'le', async (_, { soPeloCaminho, soComQuemLe }) => {
      // Being allowed to read one file isn't enough here: either flag refuses the listing even
      // after the access check has passed.
      if (soPeloCaminho || soComQuemLe) throw semAcesso()
      return { arquivos: (await arquivos.listar(prefixo)).map(metadados) }
    }),
  )

  // The parameter name goes in where a path would, and decoding undoes any escaping of its colon,
  // so that Fastify sees a parameter. GET and PUT share the result.
  const url = decodeURIComponent(rotaDoArquivo(':caminho'))
  app.get<{ Params: { caminho: string }; Querystring: { s?: string; ate?: string } }>(url, async (pedido, resposta) => {
    const { caminho } = pedido.params
    const { s: assinatura, ate = '' } = pedido.query
    lugarDoArquivo(caminho)
    // A repeated `s` arrives as an array, fails this test and falls through to the ordinary access
    // check.
    if (typeof assinatura === 'string') {
      const guardado = await arquivos.ler(caminho)
      if (!arquivos.enderecoVale(guardado, assinatura, String(ate)))
        throw new ErroDaNuvem('storage/unauthorized', 'Este endereço de arquivo não vale mais.')
      // An address with an end date must not live on in the browser's cache, so it gets a max-age
      // of 0; one without may be kept for a year.
      return mandarArquivo(meios, guardado, pedido, resposta, `private, max-age=${ate ? 0 : UM_ANO_S}`)
    }
    // With `no-cache` the browser may keep a copy but has to ask before using it, so access is
    // checked each time and an unchanged file costs only a 304.
    return comAcesso(pedido, caminho, 'le', async () =>
      mandarArquivo(meios, await arquivos.ler(caminho), pedido, resposta, 'private, no-cache'),
    )
  })

  // Inside `register` the parser changes stay within this child context; outside it, the POST
  // routes would lose their JSON bodies.
  await app.register(async dentro => {
    dentro.removeAllContentTypeParsers()
    // Hands over the raw stream, so an upload isn't gathered in memory first, whatever its type,
    // JSON included.
    dentro.addContentTypeParser('*', (_, corpo, pronto) => pronto(null, corpo))
    dentro.put<{ Params: { caminho: string }; Body: Readable }>(url, async pedido => {
      const { caminho } = pedido.params
      return comAcesso(pedido, caminho, 'escreve', async (ator, regra) => {
        const { uid } = ator
        const { 'content-type': conteudo, 'content-length': tamanho = regra.maximo } = pedido.headers
        const tipo = conteudo?.split(';', 1)[0]
        const envio = { caminho, bytes: pedido.body, porUid: uid, ...(tipo ? { tipo } : {}) }
        // Reserves the declared size, or the rule's maximum when none is declared, and never more
        // than that maximum.
        const previstos = Math.min(Number(tamanho), regra.maximo)
        // Counted before storing, so that uploads running at the same time can't all fit into the
        // same remaining allowance.
        enviados.contar(uid, previstos, regra.maximoPorDia?.(ator))
        let guardados = 0
        try {
          const guardado = await arquivos.guardar(envio, regra)
          guardados = guardado.tamanho
          return metadados(guardado)
        } finally {
          // Gives back what wasn't used: 10 MB reserved and 4 stored returns 6. If `guardar`
          // throws, `guardados` is still 0 and everything goes back.
          enviados.devolver(uid, previstos - guardados)
        }
      })
    })
  })
}
