/*
 * Exercises the removal of a fare against a test server, from the client's side. Every id but the
 * last is placed somewhere in a person's voucher, and the test expects a refusal for each of
 * those, a removal for the free one, and no way around it by writing the table directly.
 */
import { noServidor } from '@nuvem/cliente/funcoes'
import { entrarNoTeste } from '@nuvem/cliente/paraTestes'
import { SEMPRE } from '@nuvem/comum/anteriores'
import { AMBIENTE_DE_TESTE, abrirServidorDosTestes } from '@nuvem/servidor/paraTestes'
import { expect, test } from 'vitest'
import type { ParametrosDoDp } from '@/cadastro/parametros'
import { setItem } from '@/data/gravacao/itens'
import { ligarAmbiente } from '@/sessao/ambiente'

const servidor = await abrirServidorDosTestes()
const RAIZ = `orgs/${AMBIENTE_DE_TESTE}`
ligarAmbiente(AMBIENTE_DE_TESTE)
const gravar = (caminho: string, dados: object) => servidor.banco.mesclar(`${RAIZ}/${caminho}`, dados)
const guardadas = async () =>
  (await servidor.banco.ler<ParametrosDoDp>(`${RAIZ}/config/dp`))!.tarifasVT!.map(({ id }) => id)
const removerTarifa = noServidor<typeof import('./removerTarifa.funcao')>('removerTarifa')

/**
 * Each id names the place where the test puts it; 'livre' appears in no record and must stay last,
 * because the final check slices it off.
 */
const IDS = ['na-rota', 'proposta', 'de-outro-posto', 'ja-valeu', 'livre']
const rota = (tarifaId: string) => ({ trechos: [{ id: 't', tarifaId, tarifaCentavos: 440, viagensDia: 2 }] })

test('a passagem que está, esteve ou vai estar na rota de alguém não se remove: o vale voltaria a um preço antigo', async () => {
  await gravar('config/dp', { tarifasVT: IDS.map(id => ({ id, nome: id, modo: 'onibus', valorCentavos: 530 })) })
  await gravar('funcionarios/ana', {
    nome: 'Ana',
    empresaId: 'e2',
    valeTransporte: rota('ja-valeu'),
    valeDesde: SEMPRE,
  })
  // This second write moves Ana to another fare, leaving 'ja-valeu' only in her earlier voucher.
  // With Bia below, 'na-rota' reaches the 2 people of the message.
  await gravar('funcionarios/ana', { valeTransporte: rota('na-rota'), valeDesde: '2026-11-01' })
  await gravar('funcionarios/bia', {
    valeTransporte: {
      ...rota('na-rota'),
      rotaProposta: rota('proposta'),
      rotasPorPosto: [{ postoId: 'p', ...rota('de-outro-posto') }],
    },
  })
  // RH is limited to a company that is not Ana's, yet the count must still include her.
  await gravar(`usuarios/${servidor.uids.RH}`, { permissoes: { empresasPermitidas: ['e1'] } })
  await entrarNoTeste(servidor, 'RH')
  await expect(removerTarifa({ tarifaId: 'na-rota' })).rejects.toThrow(
    'na-rota está na rota de 2 pessoas. Mude aqui o preço, com o mês em que subiu: o vale de todas acompanha.',
  )
  for (const tarifaId of ['proposta', 'de-outro-posto', 'ja-valeu'])
    await expect(removerTarifa({ tarifaId })).rejects.toThrow('na rota de 1 pessoa.')
  await removerTarifa({ tarifaId: 'livre' })
  expect(await guardadas()).toEqual(IDS.slice(0, -1))

  // Nem gravando a tabela sem ela, por fora da tela.
  for (const papel of ['RH', 'Admin'] as const) {
    // Direct writing is refused to Admin as well, so the role does not matter here.
    await entrarNoTeste(servidor, papel)
    await expect(setItem('config', 'dp', { tarifasVT: [] })).rejects.toMatchObject({
      code: expect.stringContaining('permission-denied'),
    })
  }
})
