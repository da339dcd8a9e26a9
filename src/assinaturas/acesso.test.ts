/*
 * Checks that a page signed in as Admin is refused when it updates a record in two signature
 * collections. The server handle writes the record first, so the update aims at a document that
 * exists, and the rejection must carry permission-denied.
 */
import { atualizarDocumento, documentoPorCaminho } from '@nuvem/cliente/banco'
import { AMBIENTE_DE_TESTE } from '@nuvem/servidor/paraTestes'
import { expect, test } from 'vitest'
import { entrarNoAmbienteDeTeste } from '@/sessao/paraTestes'

const RAIZ = `orgs/${AMBIENTE_DE_TESTE}`
const { servidor, pagina } = await entrarNoAmbienteDeTeste('Admin')

test.each(['assinaturas', 'respostas_dos_publicados'])('nem o Admin responde por alguém em %s', async colecao => {
  await servidor.banco.gravar(`${RAIZ}/${colecao}/de-ana`, { situacao: 'em_curso' })
  const escrita = atualizarDocumento(documentoPorCaminho(pagina.banco, RAIZ, colecao, 'de-ana'), {
    situacao: 'concluido',
  })
  await expect(escrita).rejects.toMatchObject({ code: expect.stringContaining('permission-denied') })
})
