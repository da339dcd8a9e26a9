/*
 * Runs the two profile functions against a test server, through the client, with real sign-ins.
 * The data written below is shared by the tests: three profiles and one employee. The first test
 * covers counting and removal, the second the permission check.
 */
import { noServidor } from '@nuvem/cliente/funcoes'
import { entrarNoTeste } from '@nuvem/cliente/paraTestes'
import { AMBIENTE_DE_TESTE, abrirServidorDosTestes } from '@nuvem/servidor/paraTestes'
import { expect, test } from 'vitest'
import type { ParametrosDoDp } from '@/cadastro/parametros'

const servidor = await abrirServidorDosTestes()
const RAIZ = `orgs/${AMBIENTE_DE_TESTE}`
const gravar = (caminho: string, dados: object) => servidor.banco.mesclar(`${RAIZ}/${caminho}`, dados)
const guardados = async () =>
  (await servidor.banco.ler<ParametrosDoDp>(`${RAIZ}/config/dp`))!.perfis.map(({ id }) => id)
const usoDosPerfis = noServidor<typeof import('./usoDosPerfis.funcao')>('usoDosPerfis')
const removerPerfil = noServidor<typeof import('./removerPerfil.funcao')>('removerPerfil')

await gravar('config/dp', { perfis: ['atual', 'antigo', 'livre'].map(id => ({ id, nome: id })) })
// Ana's history repeats "antigo" and includes her current profile, so the count must give "antigo"
// one past use and "atual" none.
await gravar('funcionarios/ana', {
  nome: 'Ana',
  empresaId: 'e2',
  perfilBeneficioId: 'atual',
  perfisAnteriores: ['antigo', 'atual', 'antigo'].map((perfilId, i) => ({ perfilId, ate: `2026-0${i + 1}` })),
})

test('quem só vê uma empresa conta o uso em todas, e só remove o perfil que ninguém usa nem usou', async () => {
  // RH sees only company e1 while Ana belongs to e2, so her use shows up only if the count ignores
  // that limit.
  await gravar(`usuarios/${servidor.uids.RH}`, { permissoes: { empresasPermitidas: ['e1'] } })
  await entrarNoTeste(servidor, 'RH')
  expect(await usoDosPerfis({})).toEqual({ atual: { hoje: 1, antes: 0 }, antigo: { hoje: 0, antes: 1 } })
  for (const perfilId of ['atual', 'antigo'])
    await expect(removerPerfil({ perfilId })).rejects.toThrow('Só o administrador')
  await removerPerfil({ perfilId: 'livre' })
  expect(await guardados()).toEqual(['atual', 'antigo'])
})

test('sem o direito aos parâmetros, nem conta nem remove', async () => {
  await entrarNoTeste(servidor, 'Operacional')
  await expect(usoDosPerfis({})).rejects.toMatchObject({ code: 'permission-denied' })
  // "livre" was already removed by the first test, so without the permission check this call would
  // resolve with removido false.
  await expect(removerPerfil({ perfilId: 'livre' })).rejects.toMatchObject({ code: 'permission-denied' })
})
