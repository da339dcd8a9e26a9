/*
 * Brings old stock records into the warehouse as items and, for those with stock, as opening
 * entries at the central location. The action reads both collections, sets aside the records
 * without a name and passes the rest on in batches. Each batch runs in its own transaction: it
 * checks again what is still missing, writes the items, and posts one entry for those with a
 * balance. Batches already committed stay in place if a later one fails.
 */
import type { Contexto } from '@nuvem/servidor/funcoes/funcao'
import { z } from 'zod'
import { type EstoqueAntigo, estoqueATrazer, idDoItemTrazido } from '../saldos/estoqueAntigo'
import { localCentralDoAlmoxarifado } from '../saldos/locais'
import { emMilesimos } from '../saldos/quantidades'
import type { ItemDoAlmoxarifado } from '../tiposDoMaterial'
import { acaoDoAlmoxarifado, exigirPermissao } from './acao'
import { lancarDocumento, MesaDoEstoque } from './mesaDoEstoque'

/**
 * With 450 named records the loop makes three transactions, of 200, 200 and 50, and so at most
 * three entry documents.
 */
const POR_VEZ = 200
/** No lugar do documento de abertura de quem veio sem saldo: também este não se traz outra vez. */
const SEM_SALDO = 'sem-saldo'

/** Uma prateleira não deve material: o saldo negativo ou ilegível de antes vem zerado. */
const saldoDeAbertura = ({ quantidade }: EstoqueAntigo): number =>
  typeof quantidade === 'number' && quantidade > 0 ? emMilesimos(quantidade) : 0

const trazer = (contexto: Contexto, antigos: readonly EstoqueAntigo[]) =>
  contexto.banco.transacao(async t => {
    const mesa = new MesaDoEstoque(t, contexto)
    await mesa.trazer(antigos.map(({ id }) => idDoItemTrazido(id)))
    // Duas pessoas podem ter apertado o botão ao mesmo tempo.
    const faltam = estoqueATrazer(antigos, [...mesa.itens.values()])
    const comSaldo = faltam.filter(antigo => saldoDeAbertura(antigo) > 0)
    // When nobody has a balance this reads abertura_undefined, but it goes unused: every item then
    // gets SEM_SALDO and the function returns before posting.
    const documentoId = `abertura_${comSaldo[0]?.id}`
    for (const antigo of faltam) {
      const id = idDoItemTrazido(antigo.id)
      // Spread order decides who wins: the defaults give way to an item already on the desk, while
      // id, name and opening mark always replace what it had. A blank unit becomes 'un'.
      const item: ItemDoAlmoxarifado = {
        categoria: 'outros',
        natureza: 'consumo',
        unidade: antigo.unidade?.trim() || 'un',
        grade: [],
        fotos: [],
        ativo: true,
        ...mesa.itens.get(id),
        id,
        nome: antigo.nome!.trim().slice(0, 120),
        saldoAberturaDocId: saldoDeAbertura(antigo) > 0 ? documentoId : SEM_SALDO,
      }
      mesa.itens.set(id, item)
      const { id: _, ...dados } = item
      t.gravar(`${mesa.raiz}/almox_itens/${id}`, dados)
    }
    if (!comSaldo.length) return { itens: faltam.length, numero: null }
    const { numero } = await lancarDocumento(mesa, documentoId, {
      tipo: 'entrada',
      localId: localCentralDoAlmoxarifado.id,
      chaveIdempotencia: documentoId,
      localDestinoId: null,
      destino: null,
      motivo: null,
      observacao: 'Saldo de abertura, trazido do Estoque Central antigo',
      fornecedorId: null,
      notaFiscal: null,
      orientacaoPor: null,
      linhas: comSaldo.map(antigo => ({
        itemId: idDoItemTrazido(antigo.id),
        tamanho: null,
        quantidade: saldoDeAbertura(antigo),
      })),
    })
    mesa.guardarSaldos()
    return { itens: faltam.length, numero }
  })

export default acaoDoAlmoxarifado({
  entrada: z.object({}),
  async executar(_, contexto) {
    const { ator, banco } = contexto
    exigirPermissao(ator, 'almoxReceber')
    const raiz = `orgs/${ator.orgId}`
    const antigos = estoqueATrazer(
      await banco.buscar<EstoqueAntigo>(`${raiz}/estoque`),
      await banco.buscar<ItemDoAlmoxarifado>(`${raiz}/almox_itens`),
    )
    // trazer relies on this filter, since it trims the name without checking that there is one.
    const comNome = antigos.filter(({ nome }) => nome?.trim())
    const documentos: { numero: string }[] = []
    let itens = 0
    for (let i = 0; i < comNome.length; i += POR_VEZ) {
      const trazidos = await trazer(contexto, comNome.slice(i, i + POR_VEZ))
      itens += trazidos.itens
      if (trazidos.numero) documentos.push({ numero: trazidos.numero })
    }
    return {
      itens,
      documentos,
      naoTrazidos: antigos
        .filter(({ nome }) => !nome?.trim())
        .map(({ id }) => ({ nome: `Registro ${id}`, motivo: 'sem nome no estoque antigo' })),
    }
  },
})
