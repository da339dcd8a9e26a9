/*
 * Runs `gravarPartes` and the offline queue against a test server, with one page that loses its
 * network, reloads and comes back. The tests check that the ficha and the escala both go up after
 * a reload, that a colleague's edit to the escala survives a save made from an old copy, and that
 * a duplicate CPF is refused with one notice and no orphan escala. Server and page are shared by
 * the tests, so records and CPFs must not clash between them, and the network has to be restored
 * each time.
 */
import { lerDocumento } from '@nuvem/cliente/banco'
import { usarNuvem } from '@nuvem/cliente/nuvem'
import { abrirPagina } from '@nuvem/cliente/paraTestes'
import { AMBIENTE_DE_TESTE } from '@nuvem/servidor/paraTestes'
import { afterEach, expect, onTestFinished, test, vi } from 'vitest'
import { type Dia, somarDias } from '@/data/calendario/dias'
import { hoje } from '@/data/calendario/fuso'
import { addItem } from '@/data/gravacao/itens'
import { docDoAmbiente } from '@/data/leituras/referencias'
import { gravarComPendencia } from '@/data/offline/gravarComPendencia'
import { dispensarPendencia, pendenciasAtuais } from '@/data/offline/pendencias'
import { ouvirRecusasGuardadas } from '@/data/offline/recusasGuardadas'
import { entrarNoAmbienteDeTeste } from '@/sessao/paraTestes'
import { gravarPartes } from './salvarFicha'

const { servidor, pagina } = await entrarNoAmbienteDeTeste('RH')
const RAIZ = `orgs/${AMBIENTE_DE_TESTE}`

afterEach(() => {
  vi.unstubAllGlobals()
  vi.useRealTimers()
  // Pending notices outlive a test: one left here could be the `pendenciasAtuais()[0]` that a
  // later test reads.
  for (const { id } of pendenciasAtuais()) dispensarPendencia(id)
})

const buscar = (colecao: string, campo: string, valor: string) =>
  servidor.banco.buscar<{ id: string }>(`${RAIZ}/${colecao}`, { filtros: [[campo, '==', valor]] })

/**
 * With both ids null, `gravarPartes` creates the two records, and the escala gets its
 * `funcionarioId` from the id that `addItem` hands over.
 */
const admitir = (nome: string, cpf: string) =>
  gravarPartes({ id: null, ficha: { nome, cpf }, lotacao: { id: null, dados: { funcionarioNome: nome } }, foto: null })

/**
 * The browser flag and the page's connection are separate, and both have to go down.
 */
function semRede() {
  vi.stubGlobal('navigator', { onLine: false })
  pagina.semRede()
}
function voltarRede() {
  vi.unstubAllGlobals()
  pagina.voltarRede()
}
/**
 * Waits for the exact count, so 0 means the queue has drained and not merely that something left
 * it.
 */
const naFila = (quantas: number) => vi.waitFor(() => expect(pagina.nuvem.nucleo.fila.esperando).toBe(quantas))

/**
 * After the reload, the code under test has to be pointed again at the page's `nuvem`.
 */
async function recarregar() {
  await pagina.recarregar()
  usarNuvem(pagina.nuvem)
}

/** Outra pessoa, com rede, cadastra o mesmo CPF. */
async function noEscritorio(nome: string, cpf: string) {
  // `usarNuvem` switches the instance that `addItem` writes through, so the first page must be put
  // back before the test goes on.
  const outra = await abrirPagina(servidor, 'RH')
  usarNuvem(outra.nuvem)
  await addItem('funcionarios', { nome, cpf })
  usarNuvem(pagina.nuvem)
  await outra.fechar()
}

test('a ficha e a escala salvas sem rede, de quem é novo ou não, sobem depois de uma recarga', async () => {
  await servidor.banco.gravar(`${RAIZ}/funcionarios/ana`, { nome: 'Ana Lima' })
  await servidor.banco.gravar(`${RAIZ}/escalas/e1`, { funcionarioId: 'ana', status: 'Ativo' })
  await lerDocumento(docDoAmbiente('funcionarios', 'ana'))
  // O navegador já sabe que a rede caiu; a conexão, ainda não: uma leitura ficaria esperando.
  vi.stubGlobal('navigator', { onLine: false })
  vi.spyOn(pagina.nuvem.nucleo.canal, 'enviar').mockReturnValue(false)
  const lotacao = { id: 'e1', dados: { horaEntrada: '08:00' } }
  // Neither save is awaited: with no network there is no answer to wait for, and the reload
  // abandons both calls.
  void gravarPartes({ id: 'ana', ficha: { agencia: '4321' }, lotacao, foto: null })
  void admitir('Bia Reis', '111.444.777-35')
  // Four writes: the ficha and the escala of each of the two people.
  await naFila(4)
  await recarregar()
  voltarRede()
  await vi.waitFor(async () => {
    expect(await servidor.banco.ler(`${RAIZ}/funcionarios/ana`)).toMatchObject({ agencia: '4321' })
    expect(await servidor.banco.ler(`${RAIZ}/escalas/e1`)).toMatchObject({ horaEntrada: '08:00' })
    const [bia] = await buscar('funcionarios', 'nome', 'Bia Reis')
    // The escala was queued before the server knew Bia, yet must carry the id her ficha ended up
    // with.
    expect(await buscar('escalas', 'funcionarioNome', 'Bia Reis')).toMatchObject([{ funcionarioId: bia?.id }])
  })
  await naFila(0)
})

test('a escala salva pela ficha não desfaz o que um colega acaba de lhe mudar, nem os dias que ele deu por vividos', async () => {
  const aberta = { funcionarioId: 'ana', status: 'Ativo' as const, tipoJornada: '6x1', postoId: 'p' }
  const horas = { horaEntrada: '08:00', horaSaida: '16:00' }
  await servidor.banco.gravar(`${RAIZ}/escalas/e2`, { ...aberta, ...horas })
  // `troca.atual` stays at the 08:00 to 16:00 first stored, like a screen that has not seen later
  // saves. `gravarEscala` has to replace it with the escala it rereads.
  const salvar = (dados: object, aPartirDe: Dia) => {
    const opcoes = { troca: { atual: { id: 'e2', ...aberta, ...horas }, aPartirDe } }
    return gravarPartes({ id: 'ana', ficha: null, lotacao: { id: 'e2', dados: { ...dados }, opcoes }, foto: null })
  }
  const ontem = somarDias(hoje(), -1)
  await salvar({ horaEntrada: '07:00' }, ontem)
  // Two saves at once, each knowing one change. Both changes must stay, and the day must be closed
  // once: 08:00 to 16:00 ends two days ago, 07:00 to 16:00 ends yesterday, with no third entry.
  await Promise.all([salvar({ horaSaida: '15:00' }, hoje()), salvar({ intervaloMin: 60 }, hoje())])
  expect(await servidor.banco.ler(`${RAIZ}/escalas/e2`)).toMatchObject({
    ...{ horaEntrada: '07:00', horaSaida: '15:00', intervaloMin: 60 },
    jornadasAnteriores: [
      { ...horas, ate: somarDias(ontem, -1) },
      { horaEntrada: '07:00', horaSaida: '16:00', ate: ontem },
    ],
  })
  // Quem um colega tirou do posto não volta a estar nele até hoje.
  await servidor.banco.mesclar(`${RAIZ}/escalas/e2`, { status: 'Inativo', alteracaoDaEscala: { encerradaEm: ontem } })
  await salvar({ intervaloMin: 30 }, hoje())
  expect(await servidor.banco.ler(`${RAIZ}/escalas/e2`)).toMatchObject({
    intervaloMin: 30,
    alteracaoDaEscala: { encerradaEm: ontem },
  })
})

test.each([
  ['saiu da ficha', '529.982.247-25', false],
  ['recarregou a página', '390.533.447-05', true],
])('quem %s fica sabendo que o CPF foi recusado, e a escala não entra sozinha', async (_, cpf, comRecarga) => {
  await noEscritorio('Caio Melo', cpf)
  semRede()
  void admitir('Caio de Novo', cpf)
  await naFila(2)
  // In the reload case the promise of `admitir` is gone, so the notice has to come from the
  // refusal kept on the device.
  if (comRecarga) await recarregar()
  onTestFinished(ouvirRecusasGuardadas())
  // Only `Date` is faked, set five seconds ahead and still running; real timers keep working for
  // `vi.waitFor`.
  vi.useFakeTimers({ toFake: ['Date'], now: Date.now() + 5_000, shouldAdvanceTime: true })
  voltarRede()
  await vi.waitFor(() =>
    expect(pendenciasAtuais()[0]).toMatchObject({
      rotulo: expect.stringContaining('Colaborador "Caio de Novo"'),
      motivo: 'Já existe um cadastro com este CPF: Caio Melo.',
    }),
  )
  await naFila(0)
  expect(await buscar('escalas', 'funcionarioNome', 'Caio de Novo')).toEqual([])
})

test('a recusa que a tela já conta com o seu rótulo não aparece duas vezes', async () => {
  const cpf = '168.995.350-09'
  await noEscritorio('Davi Luz', cpf)
  semRede()
  onTestFinished(ouvirRecusasGuardadas())
  await gravarComPendencia(addItem('funcionarios', { nome: 'Davi de Novo', cpf }), 0, 'Admissão do Davi')
  await naFila(1)
  vi.useFakeTimers({ toFake: ['Date'], now: Date.now() + 5_000, shouldAdvanceTime: true })
  voltarRede()
  // `toMatchObject` also compares the length of an array, so a second notice would fail the test.
  const unica = [{ rotulo: 'Admissão do Davi', motivo: expect.stringContaining('Davi Luz') }]
  await vi.waitFor(() => expect(pendenciasAtuais()).toMatchObject(unica))
})
