/*
 * Serves a stored file to a caller who proves an account and has the right to read that path. The
 * path names the environment in which the person is looked up, the rule is checked before the file
 * is read, and the bytes are streamed out.
 */
import { Readable } from 'node:stream'
import { lugarDoArquivo } from '@nuvem/comum/arquivos'
import { ErroDaNuvem } from '@nuvem/comum/erros'
import { lerJsonDeFora } from '@nuvem/comum/json'
import { enderecoWeb } from '@nuvem/servidor/funcoes/funcao'
import { z } from 'zod'

const Pedido = z.object({ caminho: z.string().max(2_000) })

/** Os bytes de um arquivo que não tem endereço próprio: a conta e o direito são conferidos a cada vez. */
export default enderecoWeb({
  metodos: ['POST'],
  async executar(pedido, { contas, pessoas, arquivos }) {
    const lido = Pedido.safeParse(lerJsonDeFora(await pedido.text()))
    if (!lido.success) throw new ErroDaNuvem('invalid-argument', 'O pedido está malformado.')
    const { caminho } = lido.data
    // A missing header or another scheme leaves an empty token, which still goes through
    // `conferirToken`.
    const [, token = ''] = /^Bearer (.+)$/.exec(pedido.headers.get('authorization') ?? '') ?? []
    const pessoa = await pessoas.obter(await contas.conferirToken(token), lugarDoArquivo(caminho).ambiente || undefined)
    try {
      await arquivos.regraPara(pessoa.ator, caminho, 'le')
      const guardado = await arquivos.ler(caminho)
      return new Response(Readable.toWeb(await arquivos.abrir(guardado)) as ReadableStream, {
        headers: {
          'content-type': guardado.tipo,
          'content-length': String(guardado.tamanho),
          'content-disposition': 'attachment',
          'cache-control': 'no-store',
        },
      })
    } finally {
      // Runs on refusal and read errors too, so the person obtained above is released either way.
      pessoa.soltar()
    }
  },
})
