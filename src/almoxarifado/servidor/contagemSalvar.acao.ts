import { recusa } from '@nuvem/comum/erros'
import { z } from 'zod'
import { umId } from '@/data/servidor/umId'
import { comTodosOsTamanhos, MAIOR_QUANTIDADE, tamanhoServe } from '../saldos/conferirDocumento'
import { contouNaContagem, linhaParaContar } from '../saldos/contagem'
import { instanteDoNegocio } from '../saldos/instante'
import { emMilesimos } from '../saldos/quantidades'
import { chaveDaLinha } from '../saldos/saldo'
import type { LinhaDaContagem } from '../tiposDoMaterial'
import { acaoDoAlmoxarifado } from './acao'
import { exigirQueReceba, naContagem } from './contagemNaMesa'
import { textoOuNulo } from './entradas'

/** A página desiste aos 70 segundos: uma viagem mais longa é um relógio errado. */
const MAIOR_VIAGEM_MS = 2 * 60_000

/** Num dia de muito movimento o pedido demora, e o que sai da prateleira entretanto passaria por sobra. */
const quandoSaiu = (enviadoEm: number, agora: number): number =>
  enviadoEm < agora && enviadoEm > agora - MAIOR_VIAGEM_MS ? enviadoEm : agora

export default acaoDoAlmoxarifado({
  entrada: z.object({
    contagemId: umId,
    /** A hora no aparelho, acertada pela do servidor, quando o pedido saiu de lá. */
    enviadoEm: z.number().optional(),
    linhas: z
      .array(
        z.object({
          itemId: umId,
          tamanho: textoOuNulo(40),
          contado: z.number().min(0).max(MAIOR_QUANTIDADE).nullable(),
          /** Há quanto tempo se digitou, quando o pedido saiu. */
          haMs: z.number().min(0).optional(),
        }),
      )
      .min(1)
      .max(500),
  }),
  executar: ({ contagemId, enviadoEm = Number.NaN, linhas: contadas }, contexto) =>
    naContagem(contexto, contagemId, async ({ mesa, contagem, quem, mudar }) => {
      exigirQueReceba({ contagem })
      const linhas = new Map(contagem.linhas.map(linha => [chaveDaLinha(linha), linha]))
      const achadas = contadas.filter(linha => !linhas.has(chaveDaLinha(linha)))
      await mesa.trazer(achadas.map(({ itemId }) => itemId))
      for (const achada of achadas) {
        const item = mesa.itens.get(achada.itemId)
        const comoEra = item && comTodosOsTamanhos(item, mesa.saldos.get(item.id))
        if (!comoEra || !tamanhoServe(comoEra, undefined, achada.tamanho))
          throw recusa('Um dos itens contados não está no cadastro, ou não tem este tamanho.')
        linhas.set(chaveDaLinha(achada), linhaParaContar(comoEra, achada.tamanho))
      }
      const { uid, nome } = contexto.ator
      const saiu = quandoSaiu(enviadoEm, Date.parse(mesa.agora))
      for (const { contado, haMs = 0, ...qual } of contadas) {
        const { contado: _, contadoEm = '', porUid, porNome: __, ...limpa } = linhas.get(chaveDaLinha(qual))!
        const quando = Math.max(saiu - haMs, Date.parse(contagem.quando))
        // O que esperou pelo sinal não desfaz o que se contou depois. A correção da mesma pessoa, logo a seguir, pode
        // parecer de antes só porque o primeiro número demorou mais a chegar.
        const folga = porUid === uid ? MAIOR_VIAGEM_MS : 0
        if (contadoEm > instanteDoNegocio(quando + folga)) continue
        const comNumero: LinhaDaContagem =
          contado === null
            ? limpa
            : {
                ...limpa,
                contado: emMilesimos(contado),
                contadoEm: instanteDoNegocio(quando),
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
