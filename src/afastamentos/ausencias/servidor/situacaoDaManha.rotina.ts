/*
 * Brings each person's status in line with today's holidays and leave, every day at 04:10. A first
 * pass over all records picks those that need a change; these are then read again and updated in
 * batches, each in its own transaction.
 */
import { rotinaPorAmbiente } from '@nuvem/servidor/funcoes/funcao'
import type { Funcionario } from '@/cadastro/tipos'
import { hoje } from '@/data/calendario/fuso'
import { porPessoa } from '@/escalas/batidas/registrosDoPonto'
import { mudancaDaSituacao, situacaoPelosRegistros } from '../situacaoDoDia'

const FICHAS_POR_COMMIT = 100

/** Olha só o dia de hoje: uma manhã perdida se acerta na seguinte. */
export default rotinaPorAmbiente({
  quando: '10 4 * * *',
  async executar({ ambiente }, { banco }) {
    const dia = hoje()
    const raiz = `orgs/${ambiente}`
    // Periods that ended before today are left out by the query; one ending today still counts.
    const [fichas, ferias, zerados] = await Promise.all([
      banco.buscar(`${raiz}/funcionarios`),
      banco.buscar(`${raiz}/ferias`, { filtros: [['fim', '>=', dia]] }).then(porPessoa),
      banco.buscar(`${raiz}/escalas_zeradas`, { filtros: [['fimBusca', '>=', dia]] }).then(porPessoa),
    ])
    // Shared by both passes, so that the choice and the write follow the same rule.
    const mudancaDe = (ficha: Funcionario | null) =>
      ficha &&
      mudancaDaSituacao(
        ficha,
        situacaoPelosRegistros(ferias.get(ficha.id) ?? [], zerados.get(ficha.id) ?? [], dia),
        dia,
      )

    const caminhos = fichas.filter(mudancaDe).map(({ id }) => `${raiz}/funcionarios/${id}` as const)
    // With 250 records to change, this makes three transactions: 100, 100 and 50.
    for (let i = 0; i < caminhos.length; i += FICHAS_POR_COMMIT)
      // Relidas: nesse meio-tempo alguém pode ter sido desligado.
      await banco.transacao(async t => {
        for (const caminho of caminhos.slice(i, i + FICHAS_POR_COMMIT)) {
          const mudanca = mudancaDe(await t.ler<Funcionario>(caminho))
          if (mudanca) t.atualizar(caminho, mudanca)
        }
      })
  },
})
