/*
 * Runs the bulk removal against the test environment's database and checks both the returned
 * notice and which documents are left. The first run covers a deletion, a ficha kept for its
 * history and a stop request; the second covers a deletion refused by access. They share the same
 * documents, so the second relies on f2 having survived the first.
 */
import { gravarDocumento, lerDocumento } from '@nuvem/cliente/banco'
import { AMBIENTE_DE_TESTE } from '@nuvem/servidor/paraTestes'
import { expect, test } from 'vitest'
import { docDoAmbiente } from '@/data/leituras/referencias'
import { entrarNoAmbienteDeTeste } from '@/sessao/paraTestes'
import { removerFichasSuspeitas } from './removerFichasSuspeitas'

const { servidor } = await entrarNoAmbienteDeTeste()

const existe = async (id: string) => (await lerDocumento(docDoAmbiente('funcionarios', id))).exists()

test('quem tem histórico fica, dito pelo nome; mandada parar, o que falta continua escolhido', async () => {
  const fichas = ['Total', 'Maria de', '12345'].map((nome, i) => ({ id: `f${i}`, nome }))
  for (const { id, nome } of fichas) await gravarDocumento(docDoAmbiente('funcionarios', id), { nome })
  // A vacation record pointing at f1 is what gives that ficha a history.
  await servidor.banco.gravar(`orgs/${AMBIENTE_DE_TESTE}/ferias/uma`, { funcionarioId: 'f1' })

  let vistas = 0
  const aoAndar = (n: number) => {
    vistas = n
  }
  // The stop is asked before each ficha, so it takes effect once f0 and f1 have been handled and
  // before f2 is touched.
  expect(await removerFichasSuspeitas({ fichas, aoAndar, parar: () => vistas === 2 })).toEqual({
    aviso: {
      texto:
        '1 cadastro removido. A trilha de auditoria diz quem apagou. 1 tem histórico e ficou — exclua pela ficha: Maria de.',
      tipo: 'error',
    },
    restantes: ['f1', 'f2'],
  })
  expect([await existe('f0'), await existe('f1'), await existe('f2')]).toEqual([false, true, true])

  const raiz = `orgs/${AMBIENTE_DE_TESTE}`
  // f2 goes to a company outside the Admin's permitted list, so its deletion fails for a reason
  // other than history.
  await servidor.banco.atualizar(`${raiz}/funcionarios/f2`, { empresaId: 'outra' })
  await servidor.banco.atualizar(`${raiz}/usuarios/${servidor.uids.Admin}`, {
    permissoes: { empresasPermitidas: ['a'] },
  })
  const { aviso, restantes } = await removerFichasSuspeitas({ fichas: fichas.slice(2), aoAndar, parar: () => false })
  expect(aviso.texto).toBe(
    'Removi 0 e parei num erro (Esta ficha é de uma empresa que o seu acesso não inclui.) — rode de novo para concluir.',
  )
  expect(restantes).toEqual(['f2'])
})
