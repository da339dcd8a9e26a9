import { createHash } from 'node:crypto'
import { trabalho } from '@nuvem/servidor/trabalhos/trabalho'
import { type EntradaDoZip, montarZip } from '@/data/arquivos/montarZip'

/** Somar e juntar dezenas de megabytes prende a linha por segundos. */
export default trabalho((entradas: EntradaDoZip[]) => {
  const zip = montarZip(entradas)
  return { zip, hash: createHash('sha256').update(zip).digest('hex') }
})
