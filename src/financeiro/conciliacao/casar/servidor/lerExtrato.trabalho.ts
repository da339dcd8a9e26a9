import { trabalho } from '@nuvem/servidor/trabalhos/trabalho'
import { decodificarTexto } from '@/data/arquivos/decodificarTexto'
import { lerOfx } from '../lerOfx'
import { recusaDoTamanho, recusarSe } from '../recusa'

interface Arquivo {
  bytes: Uint8Array
  /** Num arquivo de várias contas, a que se quer. */
  conta: string | undefined
}

export default trabalho(({ bytes, conta }: Arquivo) => {
  const extrato = lerOfx(decodificarTexto(bytes), conta)
  // Aqui, e não em quem pediu: só trazer as linhas de volta já prenderia a linha que atende a todos.
  recusarSe(recusaDoTamanho(extrato.transacoes.length))
  return extrato
})
