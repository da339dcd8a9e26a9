import { comparar, type Medir } from '@ferramentas/medidas/medida'
import { abrirServidor } from '@/servidor'
import { montarVistoria } from './regras/registroDaVistoria'
import { completarVistoria, vistoriaEmBranco } from './regras/vistoria'

const RAIZ = 'orgs/frota'
const MUITAS = 1_500
const POUCAS = 10
const INICIO = Date.parse('2024-01-01T12:00:00Z')
const HORA = 3_600_000

/** A n-ésima vistoria do carro: sai nas pares, volta nas ímpares. */
function vistoria(veiculoId: string, n: number) {
  const tipo = n % 2 ? 'Devolução' : 'Retirada'
  const form = { ...completarVistoria(vistoriaEmBranco(tipo), null, 'Base'), veiculoId, km: 1_000 + n * 10 }
  const agoraISO = new Date(INICIO + n * HORA).toISOString()
  return montarVistoria(form, { uid: `u${n % 7}`, nome: 'Ana' }, { agoraISO, geo: null, assinatura: 'x' })
}

export const medir: Medir = async () => {
  const { banco, gatilhos, fechar } = await abrirServidor({ porta: 0, memoria: true, registro: 'calado' })
  const feitas = new Map<string, number>()
  for (const [carro, quantas] of [
    ['usado', MUITAS],
    ['novo', POUCAS],
  ] as const) {
    const antigas = banco.lote()
    for (let n = 0; n < quantas - 2; n++) antigas.criar(`${RAIZ}/vistorias/${carro}-${n}`, vistoria(carro, n))
    await banco.semGatilhos().escrever(antigas)
    await banco.criar(`${RAIZ}/veiculos/${carro}`, { placa: carro, kmAtual: 1_000 })
    feitas.set(carro, quantas - 2)
  }
  const vistoriar = async (carro: string) => {
    const n = feitas.get(carro)!
    feitas.set(carro, n + 1)
    await banco.criar(`${RAIZ}/vistorias/${carro}-${n}`, vistoria(carro, n))
    await gatilhos.esperar()
  }
  const valor = await comparar(
    31,
    () => vistoriar('usado'),
    () => vistoriar('novo'),
  )
  await fechar()
  return { nome: 'a 1.500ª vistoria de um carro, no servidor ÷ a 10ª', valor, limite: 1.5 }
}
