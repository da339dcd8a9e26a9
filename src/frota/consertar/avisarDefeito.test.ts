/*
 * Exercises the defect notice from sending to release against a test server: a notice is sent, the
 * vehicle is read back and the fleet rules say whether it can leave. Both tests share the vehicle
 * c1, so their order matters: the first ends with the car released, and the second starts from
 * that state before blocking it again.
 */
import { entrarNoTeste } from '@nuvem/cliente/paraTestes'
import { expect, test, vi } from 'vitest'
import { updateItem } from '@/data/gravacao/itens'
import { lerOrgIdAtual } from '@/sessao/ambiente'
import { entrarNoAmbienteDeTeste } from '@/sessao/paraTestes'
import { podeRegistrarVistoria } from '../regras/frota'
import { lerVeiculo } from '../regras/veiculo'
import { AvisoRecusado, avisarDefeito } from './avisarDefeito'
import { avisoEmBranco, conclusaoDaManutencao } from './manutencao'

const { servidor } = await entrarNoAmbienteDeTeste('Colaborador')
const { banco, gatilhos, uids } = servidor
const RAIZ = `orgs/${lerOrgIdAtual()}`
const EU = { uid: uids.Colaborador, nome: 'Marta' }
const SEM_FREIO = { categoria: 'freios', descricao: 'Sem freio', podeRodar: false } as const
await banco.criar(`${RAIZ}/veiculos/c1`, { placa: 'ABC1D23', kmAtual: 50_000 })

const carro = async () => lerVeiculo(await banco.ler(`${RAIZ}/veiculos/c1`), 'c1')
/**
 * After the setup the tests write only to frota_manutencoes, yet the answer is read from the
 * vehicle, so the triggers must finish before it is loaded; otherwise an old state would be
 * judged.
 */
const podeSair = async () => {
  await gatilhos.esperar()
  return podeRegistrarVistoria('Retirada', await carro(), 'bia').ok
}

test('o carro que não pode rodar só sai depois da baixa de quem cuida da frota', async () => {
  const aviso = { ...avisoEmBranco(await carro()), ...SEM_FREIO }
  const enviar = (id: string, mudanca: object = {}) =>
    avisarDefeito({ id, aviso: { ...aviso, fotos: [], ...mudanca }, fotos: new Map(), autor: EU })
  expect(await enviar('m1')).toContain('fica parado')
  expect(await podeSair()).toBe(false)
  await expect(enviar('m2', { veiculoId: 'nenhum' })).rejects.toThrow(AvisoRecusado)

  const baixa = conclusaoDaManutencao(
    { servico: 'Pastilhas', custoCentavos: 300_00, kmSaida: null, oficina: '' },
    EU,
    new Date().toISOString(),
  )
  await expect(updateItem('frota_manutencoes', 'm1', baixa)).rejects.toMatchObject({ code: 'permission-denied' })
  await entrarNoTeste(servidor, 'Operacional')
  await updateItem('frota_manutencoes', 'm1', baixa)
  expect(await podeSair()).toBe(true)
  // Once the baixa is given, even Operacional, who was able to give it, is refused when emptying
  // concluidaEm.
  await expect(updateItem('frota_manutencoes', 'm1', { concluidaEm: '' })).rejects.toMatchObject({
    code: 'permission-denied',
  })
})

test('sem sinal, não se diz que o carro já está parado: outro ainda o pode levar', async () => {
  const pagina = await entrarNoTeste(servidor, 'Colaborador')
  pagina.semRede()
  const aviso = { ...avisoEmBranco({ id: 'c1', placa: 'ABC1D23' }), ...SEM_FREIO }
  const frase = await avisarDefeito({ id: 'm3', aviso, fotos: new Map(), autor: EU })
  expect(frase).toContain('guardado no aparelho')
  expect(frase).toContain('avise já quem cuida da frota')
  expect(await podeSair()).toBe(true)
  // The stored write goes up some time after the network returns, so the check is repeated until
  // the car is blocked.
  pagina.voltarRede()
  await vi.waitFor(async () => expect(await podeSair()).toBe(false))
})
