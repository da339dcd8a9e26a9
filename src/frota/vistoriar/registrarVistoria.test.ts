/*
 * Registers inspections against the test server and looks at what is left in the database and in
 * the photo queue. The steps share one car and run in order: a refused attempt, the same
 * inspection corrected, then the return.
 */
import { expect, test } from 'vitest'
import { assinaturaDeExemplo } from '@/data/demonstracao/foto'
import { fotosEsperandoEnvio, guardarFotosNaFila } from '@/data/fotos/filaDeFotos'
import { lerOrgIdAtual } from '@/sessao/ambiente'
import { entrarNoAmbienteDeTeste } from '@/sessao/paraTestes'
import { caminhoDaFotoDaVistoria } from '../fotos/caminhos'
import { completarVistoria, vistoriaEmBranco } from '../regras/vistoria'
import type { TipoDeVistoria } from '../tipos'
import { registrarVistoria } from './registrarVistoria'

const ASSINATURA = assinaturaDeExemplo('Ana')

const { servidor } = await entrarNoAmbienteDeTeste('Colaborador')
const { banco, uids } = servidor
const RAIZ = `orgs/${lerOrgIdAtual()}`
const FOTO = `data:image/jpeg;base64,${Buffer.from([0xff, 0xd8, 0xff, 0, 0]).toString('base64')}`
// The stored reading the attempts are measured against: 500_000 is to be refused, 50_010 and
// 50_020 accepted.
await banco.criar(`${RAIZ}/veiculos/c1`, { placa: 'ABC1D23', kmAtual: 50_000, kmAtualEm: new Date().toISOString() })

test('recusada, a vistoria guarda as fotos para quem a corrige; aceita, vai com as fotos e a assinatura à parte', async () => {
  // Queues the photo first, since `registrarVistoria` receives only its path. The position is
  // already resolved, so the wait for it ends at once.
  const registrar = async (id: string, km: number, tipo: TipoDeVistoria = 'Retirada', anterior?: string) => {
    const fotoPainel = caminhoDaFotoDaVistoria(lerOrgIdAtual(), uids.Colaborador, id, 'painel_1')
    await guardarFotosNaFila([{ caminho: fotoPainel, dataUrl: FOTO }])
    return registrarVistoria({
      id,
      form: { ...completarVistoria(vistoriaEmBranco(tipo), null), veiculoId: 'c1', placa: 'ABC1D23', km, fotoPainel },
      autor: { uid: uids.Colaborador, nome: 'Ivo' },
      assinatura: ASSINATURA,
      assinaturaGuardada: true,
      posicaoPedida: Promise.resolve({ lat: -22.9, lng: -43.2, precisaoM: 9 }),
      anteriores: [anterior, undefined],
    })
  }
  await expect(registrar('v1', 500_000)).rejects.toThrow(/último km registrado.* Nada foi gravado/)
  expect(await banco.ler(`${RAIZ}/vistorias/v1`)).toBeNull()
  // Sending starts only after an accepted write, so the refused one leaves its photo in the queue.
  expect((await fotosEsperandoEnvio()).quantas).toBe(1)

  expect((await registrar('v1', 50_010)).frase).toBe(
    'Vistoria registrada. Agora falta a confirmação de quem está do outro lado.',
  )
  const guardada = await banco.ler(`${RAIZ}/vistorias/v1`)
  expect(guardada).toMatchObject({ km: 50_010, geo: { lat: -22.9, lng: -43.2 }, assinaturaGuardada: true })
  // The signature is an image, and must go only to its own document.
  expect(JSON.stringify(guardada)).not.toContain('data:image')
  expect(await banco.ler(`${RAIZ}/frota_assinaturas/v1`)).toMatchObject({ motorista: ASSINATURA })
  // The upload is started without being awaited, so the queue empties some time after the call
  // returns.
  await expect.poll(async () => (await fotosEsperandoEnvio()).quantas).toBe(0)

  // Pelo relógio deste telefone, atrasado, o carro ainda nem tinha saído.
  const saiuEm = Date.now() + 120_000
  const { em } = await registrar('v2', 50_020, 'Devolução', new Date(saiuEm).toISOString())
  // The previous inspection is 120_000 ms ahead of this clock, so the new one is placed 1 ms after
  // it to keep their order.
  expect(Date.parse(em)).toBe(saiuEm + 1)
})
