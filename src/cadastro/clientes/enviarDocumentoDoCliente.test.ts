/*
 * Sends client documents through the test server and checks the stored record, who can open the
 * file, and that a failed sending leaves no file behind. Both tests share one server and one
 * Operacional session, so a test that changes the session must put it back.
 */
import { armazenamentoDeArquivos, listarArquivos, referenciaDeArquivo } from '@nuvem/cliente/arquivos'
import { usarNuvem } from '@nuvem/cliente/nuvem'
import { entrarComo } from '@nuvem/cliente/paraTestes'
import { AMBIENTE_DE_TESTE } from '@nuvem/servidor/paraTestes'
import { expect, test } from 'vitest'
import { baixarArquivoProtegido } from '@/data/arquivos/protegido'
import { entrarNoAmbienteDeTeste } from '@/sessao/paraTestes'
import { type DocumentoDoCliente, enviarDocumentoDoCliente } from './enviarDocumentoDoCliente'

const RAIZ = `orgs/${AMBIENTE_DE_TESTE}`
const { servidor, pagina } = await entrarNoAmbienteDeTeste('Operacional')

const enviar = (arquivo: File, clienteId = 'ipe', observacao = ' de março ') =>
  enviarDocumentoDoCliente({ clienteId, tipo: 'ata', arquivo, observacao, por: 'Marcelo' })

test('o documento entra no cliente e só abre para quem os pode ver', async () => {
  await enviar(new File(['ata'], 'Ata nº 3.txt'))
  const [documento] = await servidor.banco.buscar<DocumentoDoCliente>(`${RAIZ}/clientes_documentos`)
  // The three bytes are the text "ata", and the note loses the spaces around it.
  expect(documento).toMatchObject({ clienteId: 'ipe', nome: 'Ata nº 3.txt', tamanhoBytes: 3, observacao: 'de março' })
  expect(await (await baixarArquivoProtegido(documento!.arquivoUrl)).text()).toBe('ata')
  const doRh = await entrarComo(servidor, 'RH')
  await expect(baixarArquivoProtegido(documento!.arquivoUrl)).rejects.toThrow('Seu acesso não permite')
  await doRh.fechar()
  // Signing in as RH changed the session in use; this restores the first one for the next test.
  usarNuvem(pagina.nuvem)
})

test('o que não fica registrado não fica guardado', async () => {
  // One byte over 10 × 1,048,576, which the message still rounds to 10 MB.
  const grande = new File([new Uint8Array(10_485_761)], 'planta.pdf')
  await expect(enviar(grande)).rejects.toThrow('"planta.pdf" tem 10 MB — o limite é 10 MB.')
  // Here the file is small and the oversized note makes the record fail. A client id of its own
  // keeps the folder apart from the file stored by the first test.
  const naoCabe = enviar(new File(['x'], 'x.txt'), 'largo', 'x'.repeat(1_100_000))
  await expect(naoCabe).rejects.toMatchObject({ code: 'invalid-argument' })
  const pasta = referenciaDeArquivo(armazenamentoDeArquivos, `${RAIZ}/clientes/largo`)
  expect(await listarArquivos(pasta)).toEqual([])
})
