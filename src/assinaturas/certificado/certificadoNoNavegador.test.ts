/*
 * Tests abrirCertificado with files built on the spot: opening and signing, each refusal with its
 * phrase, the exact moment of expiry and the reach of the iteration limit. Signatures are checked
 * with Node's crypto rather than with the code that made them. The broken files are variants of
 * one good certificate.
 */
import { verify, X509Certificate } from 'node:crypto'
import forge from 'node-forge'
import { expect, test } from 'vitest'
import { abrirCertificado, MAX_PFX_BYTES } from './certificadoNoNavegador'
import { autoridadeDeTeste, certificadoDaPessoaDeTeste } from './paraTestes'

/**
 * The ":123" is there to be cut off: the first test expects the issuer to read just "AC TESTE".
 */
const { intermediaria } = autoridadeDeTeste('AC TESTE:123')
const umDe = (jeito = {}) => certificadoDaPessoaDeTeste(intermediaria, 'ANA LIMA', '52998224725', jeito)
const ana = umDe()
const { asn1, pkcs12, pki } = forge

function refeito(conteudo: { chave?: string; certificados?: string[]; voltas?: number }): Uint8Array {
  // Left alone, the defaults rebuild a file that holds Ana's own pair. An empty chave does not
  // trigger its default, which only undefined does, and so yields a file with no key.
  const { chave = ana.chave, certificados = [ana.titular], voltas = 1 } = conteudo
  const pfx = pkcs12.toPkcs12Asn1(
    chave ? pki.privateKeyFromPem(chave) : null,
    certificados.map(pem => pki.certificateFromPem(pem)),
    ana.senha,
    { algorithm: '3des', count: voltas },
  )
  return new Uint8Array(Buffer.from(asn1.toDer(pfx).getBytes(), 'binary'))
}

test.each(['senha-do-a1', 'Açúcar é 10'])('abre com a senha "%s", e assina com a chave do certificado', async senha => {
  const { pfx, titular } = umDe({ senha })
  const aberto = await abrirCertificado(pfx, senha)
  expect(aberto).toMatchObject({ titular: 'ANA LIMA', emissor: 'AC TESTE', validoAte: '2045-01-01T15:00:00.000Z' })
  const [dele, ...outros] = aberto.certificados.map(texto => new X509Certificate(Buffer.from(texto, 'base64')))
  // The file lists the issuer before the person, so this also proves that the certificate of the
  // key is moved to the front.
  expect([dele!.toString(), outros.length]).toEqual([new X509Certificate(titular).toString(), 1])
  const assinatura = await aberto.assinar(btoa('o documento'))
  expect(verify('sha256', Buffer.from('o documento'), dele!.publicKey, Buffer.from(assinatura, 'base64'))).toBe(true)
  aberto.esquecer()
  await expect(aberto.assinar(btoa('outro'))).rejects.toThrow('O certificado foi fechado. Abra de novo.')
})

const bytes = (n: number) => new Uint8Array(n).fill(65)

// The two size rows fix the limit as inclusive: one byte over is refused for its size, while
// exactly MAX_PFX_BYTES gets past that check and fails only when parsed.
test.each<[string, Uint8Array, string, string]>([
  ['vazio', bytes(0), '', 'Escolha o arquivo'],
  ['grande demais', bytes(MAX_PFX_BYTES + 1), '', 'grande demais'],
  ['no limite, mas que é só texto', bytes(MAX_PFX_BYTES), '', 'Não consegui abrir'],
  ['com a senha errada', ana.pfx, 'outra', 'A senha do certificado não confere'],
  ['sem a chave', refeito({ chave: '' }), ana.senha, 'COM a chave'],
  ['com a chave de outro', refeito({ chave: umDe().chave }), ana.senha, 'não é a deste certificado'],
  ['com voltas demais na senha', refeito({ voltas: 100_001 }), ana.senha, 'voltas demais'],
])('recusa um arquivo %s', async (_, arquivo, senha, frase) => {
  await expect(abrirCertificado(arquivo, senha)).rejects.toThrow(frase)
})

test('recusa o vencido desde o primeiro instante, e o limite de voltas não fica para os outros', async () => {
  const fim = Date.parse('2045-01-01T15:00:00Z')
  // The last valid millisecond still opens, because the comparison with notAfter is strict.
  await expect(abrirCertificado(ana.pfx, ana.senha, fim)).resolves.toBeTruthy()
  await expect(abrirCertificado(ana.pfx, ana.senha, fim + 1)).rejects.toThrow('venceu em 01/01/2045.')
  // One turn above the limit still works here: the cap sits on forge's password-based decryption,
  // not on pbkdf2 itself.
  expect(forge.pkcs5.pbkdf2('a', 'b', 100_001, 16)).toHaveLength(16)
})
