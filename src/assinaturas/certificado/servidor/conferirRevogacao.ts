import { get } from 'node:http'
import { buffer } from 'node:stream/consumers'
import { recusa } from '@nuvem/comum/erros'
import type { Meios } from '@nuvem/servidor/funcoes/funcao'

const PRAZO_MS = 15_000
const MAIOR_LISTA = 30 * 1_048_576

type ComSaida = Pick<Meios, 'saida' | 'trabalhos'>

/**
 * As listas vêm sem cifra, porque são elas mesmas assinadas. A conexão vai ao endereço já conferido: o certificado é de
 * quem assina, e não escolhe o que se chama dentro desta rede.
 */
async function baixarLista({ saida }: ComSaida, endereco: string): Promise<Uint8Array<ArrayBuffer>> {
  const url = new URL(endereco)
  if (url.protocol === 'https:')
    return new Uint8Array((await saida.chamar(endereco, { prazoMs: PRAZO_MS, maximo: MAIOR_LISTA })).corpo)
  const host = await saida.resolver(url.hostname)
  return new Promise((pronto, falhou) => {
    const pedido = get(
      { host, port: url.port || 80, path: url.pathname + url.search, headers: { host: url.host }, agent: false },
      resposta => {
        let tamanho = 0
        resposta.on('data', (parte: Buffer) => {
          tamanho += parte.length
          if (tamanho > MAIOR_LISTA) resposta.destroy(new Error('a lista é grande demais'))
        })
        if (resposta.statusCode !== 200) resposta.destroy(new Error(`a autoridade respondeu ${resposta.statusCode}`))
        buffer(resposta).then(bytes => pronto(new Uint8Array(bytes)), falhou)
      },
    )
    pedido.setTimeout(PRAZO_MS, () => pedido.destroy(new Error('a autoridade não respondeu a tempo')))
    pedido.on('error', falhou)
  })
}

async function aindaVale(
  meios: ComSaida,
  ambiente: string,
  enderecos: readonly string[],
  par: { certificado: Uint8Array; emissor: Uint8Array },
): Promise<void> {
  for (const endereco of enderecos) {
    const lista = await baixarLista(meios, endereco).catch(() => null)
    if (!lista) continue
    const resposta = await meios.trabalhos.fazer<typeof import('./listaDeRevogacao.trabalho')>(
      'listaDeRevogacao',
      { lista, certificado: new Uint8Array(par.certificado), emissor: new Uint8Array(par.emissor) },
      { ambiente },
    )
    if (resposta === 'revogado') throw recusa('Este certificado foi revogado e já não vale. Use outro.')
    if (resposta === 'vale') return
  }
  throw recusa('Não consegui confirmar agora se o certificado ainda vale. Tente de novo em alguns minutos.')
}

/** Só para uma cadeia em que já se confia; a autoridade que não publica lista nenhuma responde por si. */
export async function conferirRevogacao(
  meios: ComSaida,
  ambiente: string,
  { cadeia, listas }: { cadeia: readonly Uint8Array[]; listas: readonly string[][] },
): Promise<void> {
  await Promise.all(
    listas.map(
      (enderecos, i) =>
        enderecos.length && aindaVale(meios, ambiente, enderecos, { certificado: cadeia[i]!, emissor: cadeia[i + 1]! }),
    ),
  )
}
