/*
 * Concludes a count, or sends it for approval when the person asking may not decide it. Whoever
 * decides gets the differences worked out afresh, posted as adjustment documents through the
 * shared mesa, and stored with the count. It all runs in the one transaction of naContagem.
 */
import { recusa } from '@nuvem/comum/erros'
import { z } from 'zod'
import { umId } from '@/data/servidor/umId'
import { estaContada } from '../contar/contagens'
import { contouNaContagem, idDoAjuste, podeDecidirContagem } from '../saldos/contagem'
import type { LinhaDaContagem } from '../tiposDoMaterial'
import { acaoDoAlmoxarifado } from './acao'
import { type ContagemNaMesa, exigirQueReceba, linhasComDiferencas, naContagem } from './contagemNaMesa'
import { lancarDocumento } from './mesaDoEstoque'

const LINHAS_POR_AJUSTE = 200

async function ajustar({ mesa, contagem }: ContagemNaMesa, diferentes: readonly LinhaDaContagem[]) {
  const ajustes: { id: string; numero: string }[] = []
  for (let i = 0; i < diferentes.length; i += LINHAS_POR_AJUSTE) {
    // The id comes from the count and the position of the batch, starting at 1, and doubles as the
    // idempotency key. With 450 differing lines there are three documents, of 200, 200 and 50
    // lines. Batches run one after another because the next position depends on ajustes.length.
    const ajusteId = idDoAjuste(contagem.id, ajustes.length + 1)
    const { numero } = await lancarDocumento(mesa, ajusteId, {
      tipo: 'ajuste',
      localId: contagem.localId,
      chaveIdempotencia: ajusteId,
      localDestinoId: null,
      destino: null,
      motivo: 'contagem',
      observacao: `Contagem ${contagem.numero}`,
      fornecedorId: null,
      notaFiscal: null,
      orientacaoPor: null,
      jaContado: true,
      linhas: diferentes
        .slice(i, i + LINHAS_POR_AJUSTE)
        .map(({ itemId, tamanho, delta = 0 }) => ({ itemId, tamanho, quantidade: delta })),
    })
    ajustes.push({ id: ajusteId, numero })
  }
  return ajustes
}

export default acaoDoAlmoxarifado({
  entrada: z.object({ contagemId: umId, motivoDaPropriaContagem: z.string().trim().max(500).optional() }),
  executar: ({ contagemId, motivoDaPropriaContagem: motivo }, contexto) =>
    naContagem(contexto, contagemId, async naMesa => {
      const { mesa, contagem, quem, ajusta, mudar } = naMesa
      const { uid, nome } = contexto.ator
      const em = mesa.quando
      if (!contagem.linhas.some(estaContada)) throw recusa('Conte ao menos um item antes de concluir.')

      if (!podeDecidirContagem(contagem, quem, ajusta)) {
        // A count already waiting is refused here, so a second request does not replace who sent
        // it and when.
        exigirQueReceba(naMesa)
        mudar({ aguardandoAprovacao: { uid, porNome: nome, em } })
        return { aguardandoAprovacao: true, ajustes: [], diferencas: 0 }
      }
      const contou = contouNaContagem(contagem, quem.uid)
      if (contou && !motivo) throw recusa('Você também contou. Diga por que conclui a própria contagem.')

      const linhas = await linhasComDiferencas(naMesa)
      // O item que saiu do cadastro durante a contagem já não tem saldo a corrigir.
      const diferentes = linhas.filter(({ delta, itemId }) => delta && mesa.itens.has(itemId))
      const ajustes = await ajustar(naMesa, diferentes)
      // The stored lines include those without a difference, with the expected values used for
      // this decision.
      mudar({
        estado: 'concluida',
        aguardandoAprovacao: null,
        linhas,
        ajustes,
        concluida: { em, porNome: nome, ...(contou && motivo && { motivoDaPropriaContagem: motivo }) },
      })
      // Called once, after every batch has gone through the same mesa.
      mesa.guardarSaldos()
      return { aguardandoAprovacao: false, ajustes, diferencas: diferentes.length }
    }),
})
