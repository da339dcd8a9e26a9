/*
 * Job that decodes the base64 file and opens it, also checking whose it is when `empresa` is
 * given.
 */
import { trabalho } from '@nuvem/servidor/trabalhos/trabalho'
import { abrirA1, abrirCertificado } from './abrirCertificado'

interface Entrada {
  pfxBase64: string
  senha: string
  /** A de quem tem de ser. */
  empresa?: Parameters<typeof abrirCertificado>[2]
}

export default trabalho(({ pfxBase64, senha, empresa }: Entrada) => {
  const arquivo = Buffer.from(pfxBase64, 'base64')
  return empresa ? abrirCertificado(arquivo, senha, empresa) : abrirA1(arquivo, senha)
})
