/** O que há de errado com o arquivo do certificado; a mensagem já é a que a pessoa lê. */
export class ErroDoCertificadoNoAparelho extends Error {
  override name = 'ErroDoCertificadoNoAparelho'
}
