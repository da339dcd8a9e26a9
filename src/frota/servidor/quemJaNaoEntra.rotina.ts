/*
 * Takes out of the receiver and monthly lists whoever is not among the uids given by
 * atoresDoAmbiente, first in the fleet settings and then car by car. noCarro and nosAjustes work
 * out the fields to change, while tirar reads, updates and logs the change within one transaction.
 * The set of uids is read once per run and shared by every check.
 */
import type { Transacao } from '@nuvem/servidor/banco'
import { rotinaPorAmbiente } from '@nuvem/servidor/funcoes/funcao'
import { anotarDaRotina } from '@/data/servidor/trilha'
import { atoresDoAmbiente } from '@/sessao/servidor/quemAlcanca'
import { lerConfigDaFrota, lerVeiculo } from '../regras/veiculo'
import type { PessoaDaFrota } from '../tipos'

type Entra = (uid: string) => boolean
type Guardado = Record<string, unknown>

const ficam = (pessoas: readonly PessoaDaFrota[], entra: Entra) => pessoas.filter(({ uid }) => entra(uid))

/** Os campos que têm de mudar, ou nulo. */
function noCarro(guardado: Guardado, entra: Entra): Guardado | null {
  const { recebedoresUids, recebedores, responsaveisMensalUids, responsaveisMensal } = lerVeiculo(guardado, '')
  // The uid lists alone decide whether anything changes; empty lists pass and give null.
  if ([...recebedoresUids, ...responsaveisMensalUids].every(entra)) return null
  // With uids [a, b] and only a still entering, both the uid list and the list of people keep a
  // alone, so the two stay in step.
  return {
    recebedoresUids: recebedoresUids.filter(entra),
    recebedores: ficam(recebedores, entra),
    responsaveisMensalUids: responsaveisMensalUids.filter(entra),
    responsaveisMensal: ficam(responsaveisMensal, entra),
  }
}

function nosAjustes(guardado: Guardado, entra: Entra): Guardado | null {
  const { recebedoresUids, recebedores, mensal } = lerConfigDaFrota(guardado)
  if ([...recebedoresUids, ...mensal.responsaveisUids].every(entra)) return null
  // The monthly lists sit inside mensal, so the whole object is returned with its other settings
  // carried along.
  return {
    recebedoresUids: recebedoresUids.filter(entra),
    recebedores: ficam(recebedores, entra),
    mensal: {
      ...mensal,
      responsaveisUids: mensal.responsaveisUids.filter(entra),
      responsaveis: ficam(mensal.responsaveis, entra),
    },
  }
}

/**
 * Quem já não entra no sistema não dá baixa em carro nenhum: enquanto fosse o único escolhido, cada vistoria esperaria por
 * ele. Corre depois da rotina que bloqueia quem saiu da empresa.
 */
export default rotinaPorAmbiente({
  quando: '45 8 * * *',
  async executar({ ambiente }, meios) {
    const { banco } = meios
    const raiz = `orgs/${ambiente}`
    const ativos = new Set((await atoresDoAmbiente(meios, ambiente)).map(({ uid }) => uid))
    const entra: Entra = uid => ativos.has(uid)
    const tirar = async (t: Transacao, colecao: 'veiculos' | 'config', id: string, sem: typeof noCarro) => {
      // Read again inside the transaction, because the copy from the listing may have changed
      // since. A document that does not exist ends here without a write.
      const guardado = await t.ler(`${raiz}/${colecao}/${id}`)
      const mudou = guardado && sem(guardado, entra)
      if (!mudou) return
      t.atualizar(`${raiz}/${colecao}/${id}`, mudou)
      anotarDaRotina(t, ambiente, {
        acao: 'alteracao',
        colecao,
        docId: id,
        antes: guardado,
        depois: { ...guardado, ...mudou },
      })
    }
    await banco.transacao(t => tirar(t, 'config', 'frota', nosAjustes))
    // The first check spares a transaction for cars with nobody to remove; tirar decides again on
    // the fresh copy.
    for (const veiculo of await banco.buscar<unknown>(`${raiz}/veiculos`))
      if (noCarro(veiculo, entra)) await banco.transacao(t => tirar(t, 'veiculos', veiculo.id, noCarro))
  },
})
