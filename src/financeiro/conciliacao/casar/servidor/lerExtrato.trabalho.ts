import { trabalho } from '@nuvem/servidor/trabalhos/trabalho'
import { decodificarTexto } from '@/data/arquivos/decodificarTexto'
import { lerOfx } from '../lerOfx'

interface Arquivo {
  bytes: Uint8Array
  /** Num arquivo de várias contas, a que se quer. */
  conta: string | undefined
}

export default trabalho(({ bytes, conta }: Arquivo) => lerOfx(decodificarTexto(bytes), conta))
