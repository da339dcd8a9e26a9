import { caminhoDaColecao } from '@nuvem/comum/caminhos'
import type { PartesDe } from '@nuvem/comum/colecoes'
import { funcao } from '@nuvem/servidor/funcoes/funcao'
import { z } from 'zod'
import type { Aparelho } from '../aparelho/aparelho'

/** A aba que se fecha avisa a central, se o aparelho ainda é de quem a fechou. */
export default funcao({
  entrada: z.object({ aparelhoId: z.string().regex(/^\w+$/), em: z.iso.datetime() }),
  quem: ({ role }) => role !== null,
  async executar({ aparelhoId, em }, { ator, banco }) {
    const caminho = `${caminhoDaColecao(ator.orgId, 'aparelhos')}/${aparelhoId}`
    await banco.transacao(async t => {
      if ((await t.ler<Aparelho>(caminho))?.usuarioUid === ator.uid)
        t.atualizar(caminho, { sessaoEncerradaEm: em, sessaoEncerradaPor: 'fechou' } satisfies PartesDe<'aparelhos'>)
    })
  },
})
