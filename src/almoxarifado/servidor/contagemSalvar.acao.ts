import { recusa } from '@nuvem/comum/erros'
import { z } from 'zod'
import { MAIOR_QUANTIDADE, tamanhoServe } from '../saldos/conferirDocumento'
import { contouNaContagem, linhaParaContar } from '../saldos/contagem'
import { instanteDoNegocio } from '../saldos/instante'
import { emMilesimos } from '../saldos/quantidades'
import { chaveDaLinha } from '../saldos/saldo'
import type { LinhaDaContagem } from '../tiposDoMaterial'
import { acaoDoAlmoxarifado } from './acao'
import { exigirQueReceba, naContagem } from './contagemNaMesa'
import { id, textoOuNulo } from './entradas'

export default acaoDoAlmoxarifado({
  entrada: z.object({
    contagemId: id,
    linhas: z
      .array(
        z.object({
          itemId: id,
          tamanho: textoOuNulo(40),
          contado: z.number().min(0).max(MAIOR_QUANTIDADE).nullable(),
          haMs: z.number().min(0).optional(),
        }),
      )
      .min(1)
      .max(500),
  }),
  executar: ({ contagemId, linhas: contadas }, contexto) =>
    naContagem(contexto, contagemId, async ({ mesa, contagem, quem, mudar }) => {
      exigirQueReceba({ contagem })
      const linhas = new Map(contagem.linhas.map(linha => [chaveDaLinha(linha), linha]))
      const achadas = contadas.filter(linha => !linhas.has(chaveDaLinha(linha)))
      await mesa.trazer(achadas.map(({ itemId }) => itemId))
      for (const achada of achadas) {
        const item = mesa.itens.get(achada.itemId)
        if (!item || !tamanhoServe(item, mesa.saldos.get(item.id), achada.tamanho))
          throw recusa('Um dos itens contados não está no cadastro, ou não tem este tamanho.')
        linhas.set(chaveDaLinha(achada), linhaParaContar(item, achada.tamanho))
      }
      const { uid, nome } = contexto.ator
      for (const { contado, haMs = 0, ...qual } of contadas) {
        const { contado: _, contadoEm = '', porUid, porNome: __, ...limpa } = linhas.get(chaveDaLinha(qual))!
        const em = instanteDoNegocio(Math.max(Date.parse(mesa.agora) - haMs, Date.parse(contagem.quando)))
        // O que esperou pelo sinal não desfaz o que outra pessoa contou depois.
        if (porUid !== uid && contadoEm > em) continue
        const comNumero: LinhaDaContagem =
          contado === null
            ? limpa
            : {
                ...limpa,
                contado: emMilesimos(contado),
                contadoEm: em,
                porUid: uid,
                porNome: nome,
              }
        linhas.set(chaveDaLinha(qual), comNumero)
      }
      const jaContou = contouNaContagem(contagem, quem.uid)
      mudar({
        linhas: [...linhas.values()],
        ...(!jaContou && { contaram: [...(contagem.contaram ?? []), { uid, nome }] }),
      })
      return { contadas: [...linhas.values()].filter(({ contado }) => typeof contado === 'number').length }
    }),
})
