/*
 * Copies a contracting client's current name to the venues linked to it, skipping those that
 * already have it.
 */
import { gatilho } from '@nuvem/servidor/funcoes/funcao'
import type { ClienteDeEvento } from '@/cadastro/clienteDeEvento'
import type { LocalDeEvento } from '../../tipos'

/** O contratante mudou de nome, ou deixou de existir: as casas dele passam a dizê-lo. */
export default gatilho<ClienteDeEvento>({
  colecao: 'eventos_clientes',
  // On deletion `depois` is missing, so the names differ and the venues receive null.
  quando: ({ antes, depois }) => !!antes && antes.nome !== depois?.nome,
  executar: ({ ambiente, id }, { banco }) =>
    banco.transacao(async t => {
      const raiz = `orgs/${ambiente}`
      const clienteNome = (await t.ler<ClienteDeEvento>(`${raiz}/eventos_clientes/${id}`))?.nome ?? null
      const casas = await t.buscar<LocalDeEvento>(`${raiz}/eventos_locais`, { filtros: [['clienteId', '==', id]] })
      for (const casa of casas)
        if (casa.clienteNome !== clienteNome) t.atualizar(`${raiz}/eventos_locais/${casa.id}`, { clienteNome })
    }),
})
