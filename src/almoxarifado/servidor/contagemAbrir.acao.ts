/*
 * Opens a stock count for one location. Items and balances are read together, before the
 * transaction, and linhasParaContar turns them into the lines to be counted. An empty or oversized
 * list is refused at that point, so no number is taken for it. The transaction then takes the next
 * 'INV' number, stores the count as 'aberta' and writes the trail entry.
 */
import { novoId } from '@nuvem/comum/caminhos'
import { recusa } from '@nuvem/comum/erros'
import { z } from 'zod'
import { mapaPorId } from '@/data/empresa/mapaPorId'
import { anotarNaTrilha } from '@/data/servidor/trilha'
import { umId } from '@/data/servidor/umId'
import { linhasParaContar } from '../saldos/contagem'
import type { ContagemDoAlmoxarifado, ItemDoAlmoxarifado, SaldoDoAlmoxarifado } from '../tiposDoMaterial'
import { acaoDoAlmoxarifado, exigirPermissao } from './acao'
import { MesaDoEstoque } from './mesaDoEstoque'

/**
 * The ceiling is on lines, not on ids: the input accepts 5,000 ids, but 1,501 resulting lines are
 * refused.
 */
const MAXIMO_DE_LINHAS = 1_500

export default acaoDoAlmoxarifado({
  entrada: z.object({ localId: umId, escopo: z.string().trim().min(1).max(200), itemIds: z.array(umId).max(5_000) }),
  async executar({ localId, escopo, itemIds }, contexto) {
    const { ator, banco } = contexto
    exigirPermissao(ator, 'almoxEntregar')
    const raiz = `orgs/${ator.orgId}`
    const [itens, saldos] = await Promise.all([
      banco.buscar<ItemDoAlmoxarifado>(`${raiz}/almox_itens`),
      banco.buscar<SaldoDoAlmoxarifado>(`${raiz}/almox_saldos`),
    ])
    // An empty itemIds means no filter, so the whole item list goes on to linhasParaContar.
    const escolhidos = new Set(itemIds)
    const linhas = linhasParaContar(
      itemIds.length ? itens.filter(item => escolhidos.has(item.id)) : itens,
      mapaPorId(saldos),
      localId,
    )
    if (!linhas.length) throw recusa('Não há item para contar aqui.')
    if (linhas.length > MAXIMO_DE_LINHAS)
      throw recusa(
        `São ${linhas.length} linhas, e uma contagem leva até ${MAXIMO_DE_LINHAS}. Conte uma categoria por vez.`,
      )

    const contagemId = novoId()
    return banco.transacao(async t => {
      const mesa = new MesaDoEstoque(t, contexto)
      await mesa.nomeDoLocal(localId)
      const contagem: Omit<ContagemDoAlmoxarifado, 'id'> = {
        numero: await mesa.proximoNumero('INV'),
        estado: 'aberta',
        quando: mesa.quando,
        localId,
        escopo,
        abertaPor: { uid: ator.uid, nome: ator.nome },
        linhas,
      }
      t.criar(`${raiz}/almox_contagens/${contagemId}`, contagem)
      // The trail keeps only how many lines there were, while the count document holds the lines
      // themselves.
      anotarNaTrilha(t, ator, {
        acao: 'criacao',
        colecao: 'almox_contagens',
        docId: contagemId,
        antes: null,
        depois: { ...contagem, linhas: linhas.length },
      })
      return { id: contagemId, numero: contagem.numero }
    })
  },
})
