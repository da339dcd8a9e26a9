/*
 * Drives registrarBatida and aprenderRosto against the database and triggers of a test server,
 * checking both what is returned and what ends up stored. The setup runs once, when the module
 * loads, and the database is shared, so records from one test are still there in the next and
 * their order matters. Only localStorage and the stubbed globals start anew for each test.
 */
import { createHash } from 'node:crypto'
import { guardadorNaMemoria, usarNuvem } from '@nuvem/cliente/nuvem'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { diaNoFuso } from '@/data/calendario/fuso'
import { pendenciasAtuais, pendenciasRecusadas } from '@/data/offline/pendencias'
import { entrarNoAmbienteDeTeste } from '@/sessao/paraTestes'
import type { BaldesDoAparelho } from '../../aparelhos/telemetria/falhas'
import type { BiometriaFacial, Ponto, TipoDeBatida } from '../../tipos'
import type { EscolhaDeCobertura } from '../atendimento'
import { turnoDeQuemBate } from '../turnoDeQuemBate'
import { aprenderRosto } from './aprenderRosto'
import { lotado, relogioDeTeste } from './paraTestes'
import { registrarBatida } from './registrarBatida'

const { servidor, pagina } = await entrarNoAmbienteDeTeste('Operacional')
const { banco, gatilhos } = servidor
const RAIZ = 'orgs/alfa'
await banco.gravar(`${RAIZ}/dispositivos/r1`, { ativo: true })
// The sign-in above was as Operacional. The role changes here, and the reload further down comes
// after it, so that the page starts again as device r1.
await banco.atualizar(`${RAIZ}/usuarios/${servidor.uids.Operacional}`, { role: 'Dispositivo', dispositivoId: 'r1' })
await banco.gravar(`${RAIZ}/postos/portaria`, { nome: 'Portaria' })
await banco.gravar(`${RAIZ}/funcionarios/caio`, { nome: 'Caio Melo', cargo: 'Porteiro' })
await banco.gravar(`${RAIZ}/escalas/ana`, lotado('ana', 'portaria', { horaEntrada: '07:00', horaSaida: '19:00' }))
await pagina.recarregar()
usarNuvem(pagina.nuvem)

// The NSR counter lives in localStorage: a number left by one test would raise the numbers
// expected in the next.
beforeEach(() => void vi.stubGlobal('localStorage', guardadorNaMemoria()))
afterEach(() => void vi.unstubAllGlobals())

interface Cena {
  escolha?: EscolhaDeCobertura
  feitas?: Ponto[]
  relogio?: ReturnType<typeof relogioDeTeste>
}

/**
 * Only caio arrives as someone covering. The confidence of 0.666 is there to show the rounding to
 * 0.67, and with no feitas the turn expects an Entrada.
 */
const bater = (id: string, tipo: TipoDeBatida, { escolha, feitas = [], relogio = relogioDeTeste() }: Cena = {}) =>
  registrarBatida(tipo, {
    relogio,
    escolha,
    pessoa: { id, nome: id, confidence: 0.666, cobertura: id === 'caio' },
    turno: turnoDeQuemBate(feitas, [], Date.now()),
  })
const batidasDe = (id: string) => banco.buscar<Ponto>(`${RAIZ}/pontos`, { filtros: [['funcionarioId', '==', id]] })
const feita = (campos: Partial<Ponto>): Ponto => ({
  id: 'b',
  funcionarioId: 'x',
  tipo: 'Entrada',
  data: new Date().toISOString(),
  dispositivoId: 'r1',
  ...campos,
})

test('o NSR passa do maior que o aparelho, a tela ou o servidor conhecem, e o hash o prende à batida', async () => {
  await banco.gravar(`${RAIZ}/pontos/antiga`, feita({ nsr: 43 }))
  // The server knows 43 and the device 41: the larger one plus one gives 44.
  localStorage.setItem('repp:nsr:r1', '41')
  const { comprovante } = await bater('ana', 'Entrada')
  const [batida] = await batidasDe('ana')
  // The hash covers number, person, instant and type joined by bars, and keeps the first 24
  // hexadecimal digits in capitals.
  const sha = createHash('sha256').update(`44|ana|${batida!.data}|Entrada`).digest('hex')
  expect(batida).toMatchObject({ nsr: 44, hash: sha.slice(0, 24).toUpperCase(), confianca: 0.67, geo: null })
  expect(comprovante).toMatchObject({ nsr: 44, hash: batida!.hash, pendente: false })

  // Among the punches on screen, the 50 from r1 beats the 44 already given and leads to 51; the 90
  // belongs to r2 and does not count.
  const batidasDoAparelho = [feita({ nsr: 50 }), feita({ nsr: 90, dispositivoId: 'r2' })]
  expect((await bater('bia', 'Entrada', { relogio: relogioDeTeste({ batidasDoAparelho }) })).comprovante?.nsr).toBe(51)
  // Now the device counter alone is ahead: 60 leads to 61 even with no punches on screen.
  localStorage.setItem('repp:nsr:r1', '60')
  expect((await bater('bia', 'Entrada')).comprovante?.nsr).toBe(61)
})

test('fora de ordem, fora da cerca ou sem dizer o que cobre, nada se grava nem se numera', async () => {
  // With an Entrada already made, a second one is a repeat, while Retorno Almoço skips a step: two
  // different warnings.
  const feitas = [feita({})]
  expect((await bater('eva', 'Entrada', { feitas })).aviso).toMatch(
    /^Entrada deste turno já foi registrada às \d\d:\d\d\.$/,
  )
  expect((await bater('eva', 'Retorno Almoço', { feitas })).aviso).toBe(
    'Fora de ordem: o próximo passo é Saída Almoço.',
  )
  // Someone covering who has not made a choice gets an empty outcome, with neither receipt nor
  // warning.
  expect(await bater('caio', 'Entrada')).toEqual({})
  // A hundredth of a degree of latitude is about 1112 m, far beyond the 50 m radius set below.
  const getCurrentPosition = (responder: (lida: object) => void) =>
    responder({ coords: { latitude: 0.01, longitude: 0 } })
  vi.stubGlobal('navigator', { geolocation: { getCurrentPosition } })
  const postos = [{ id: 'portaria', nome: '', clienteId: '', geo: { lat: 0, lng: 0, raioM: 50, bloquearFora: true } }]
  expect((await bater('eva', 'Entrada', { relogio: relogioDeTeste({ postos }) })).aviso).toContain('(1112m do posto)')
  // The counter is still null: these refusals happen before numbering, so they leave no gap in the
  // sequence.
  expect([await batidasDe('eva'), localStorage.getItem('repp:nsr:r1')]).toEqual([[], null])
})

test('a cobertura vira um turno a confirmar, no horário de quem faltou; recusada, outra batida não a traz de volta', async () => {
  const escolha = { postoId: 'portaria', noLugarDeId: 'ana', noLugarDeNome: 'Ana' }
  const { comprovante, cobrindo } = await bater('caio', 'Entrada', { escolha })
  // The shift is created by a trigger after the punch is written, so the test waits for it before
  // reading.
  await gatilhos.esperar()
  const caminho = `${RAIZ}/turnos/portaria_${diaNoFuso(comprovante!.data)}_caio`
  expect(cobrindo).toBe(true)
  // The timetable is the one in Ana's assignment, seeded at the top, while the funcao comes from
  // Caio's own record.
  expect(await banco.ler(caminho)).toMatchObject({
    origem: 'avulso',
    estado: 'publicado',
    horario: '07:00–19:00',
    funcao: 'Porteiro',
    cobre: { funcionarioId: 'ana', nome: 'Ana' },
    coberturaDoRelogio: { situacao: 'a_confirmar' },
  })

  await banco.atualizar(caminho, { 'coberturaDoRelogio.situacao': 'recusada' })
  await bater('caio', 'Entrada', { escolha })
  await bater('caio', 'Entrada', { escolha: { ...escolha, postoId: 'portaria/../../x' } })
  await gatilhos.esperar()
  // One shift, still refused: neither the repeated punch nor the one whose postoId contains
  // slashes added another.
  expect(await banco.buscar(`${RAIZ}/turnos`, {})).toMatchObject([{ coberturaDoRelogio: { situacao: 'recusada' } }])
})

test('o rosto aprende no lugar da amostra mais redundante, e o cadastrado fica', async () => {
  const rosto = (valor: number) => Array<number>(128).fill(valor)
  const amostras = [1, 2, 3, 4].map(valor => ({ d: rosto(valor) }))
  const guardado: BiometriaFacial = { id: 'r', funcionarioId: 'ana', ativo: true, descriptor: rosto(0), amostras }
  await banco.gravar(`${RAIZ}/biometria/r`, guardado)
  const lida = { leitura: rosto(9), distanciaPessoa: 0.2, distanciaOutraPessoa: 0.9, capturaBoa: true }
  // The first distance refers to the registered face and the rest to samples 1 to 4. The smallest,
  // 0.2, falls on sample 2, so that is the one the new reading, 9, replaces.
  const distanciasParaAmostras = [0.3, 0.4, 0.2, 0.4, 0.4]
  await aprenderRosto('ana', { ...lida, distanciasParaAmostras, prestadorId: 'ana' }, [guardado])
  // This reading was kept for bia, so nothing is written for ana and no 7 shows up in the list.
  await aprenderRosto('ana', { ...lida, distanciasParaAmostras, prestadorId: 'bia', leitura: rosto(7) }, [guardado])
  const { descriptor, amostras: novas } = (await banco.ler<BiometriaFacial>(`${RAIZ}/biometria/r`))!
  expect([descriptor![0], ...novas!.map(({ d }) => d[0])]).toEqual([0, 1, 9, 3, 4])

  // O RH trocou o rosto enquanto o tablet não tinha rede.
  await banco.atualizar(`${RAIZ}/biometria/r`, { descriptor: rosto(5), amostras: [] })
  // guardado still holds the old descriptor, which starts with 0, while the stored one now starts
  // with 5: samples learned from the old face must not land on the new one.
  await aprenderRosto('ana', { ...lida, distanciasParaAmostras, prestadorId: 'ana' }, [guardado])
  expect((await banco.ler<BiometriaFacial>(`${RAIZ}/biometria/r`))!.amostras).toEqual([])
})

test('a recusa na hora é dita a quem bateu; a que chega depois do comprovante fica à vista e é contada', async () => {
  vi.spyOn(console, 'error').mockImplementation(() => {})
  // The session belongs to r1, so the server refuses a punch sent in the name of another device.
  const relogio = relogioDeTeste({ aparelho: { id: 'de-outro' } })
  expect((await bater('ivo', 'Entrada', { relogio })).aviso).toContain('O SERVIDOR RECUSOU')
  expect(pendenciasAtuais()).toEqual([])

  vi.stubGlobal('navigator', { onLine: false })
  pagina.semRede()
  // The number is 2 because the refused attempt above had already taken 1 from the same
  // localStorage.
  expect((await bater('ivo', 'Entrada', { relogio })).comprovante).toMatchObject({ nsr: 2, pendente: true })
  vi.stubGlobal('navigator', { onLine: true })
  pagina.voltarRede()
  const recusadas = () => pendenciasRecusadas(pendenciasAtuais())
  // Once the network is back the stored punch goes up, is refused, and has to stay listed; the
  // receipt was already given by then.
  await vi.waitFor(
    () => expect(recusadas()).toMatchObject([{ rotulo: expect.stringMatching(/^Entrada de ivo/) }]),
    20_000,
  )
  const { baldes } = JSON.parse(localStorage.getItem('tarvo.falhasDoRelogio')!) as BaldesDoAparelho
  // One failure from the immediate refusal and one from the late one. Summing over the buckets
  // keeps the count right even if the two fall into different ones.
  expect(Object.values(baldes).reduce((soma, { contagem }) => soma + (contagem.gravacao ?? 0), 0)).toBe(2)
})
