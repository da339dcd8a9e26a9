/*
 * Checks that a reader without access to absence reasons gets the same meal and transport amounts
 * as one who has it. One seeded employee, her post, schedule and three absences live on a test
 * server that every case here shares. The server function supplies per-day effects, which are then
 * put through the same payroll preview as the full reasons. Later cases cover the transport
 * ceiling and the refusals.
 */
import { noServidor } from '@nuvem/cliente/funcoes'
import { entrarNoTeste } from '@nuvem/cliente/paraTestes'
import { AMBIENTE_DE_TESTE, abrirServidorDosTestes } from '@nuvem/servidor/paraTestes'
import { expect, test } from 'vitest'
import { calcularPessoaDaPrevia } from '@/folha/calculo/pessoaDaPrevia'
import { lerMesDaFolha } from '@/folha/calculo/servidor/mesDaFolha'

const servidor = await abrirServidorDosTestes()
const gravar = (caminho: string, dados: object) => servidor.banco.mesclar(`orgs/${AMBIENTE_DE_TESTE}/${caminho}`, dados)
const ausenciasDoVale = noServidor<typeof import('./ausenciasDoVale.funcao')>('ausenciasDoVale')
const PEDIDO = { competencia: '2026-06', funcionarioIds: ['ana'] }

await gravar('empresas/e1', { nome: 'Alfa' })
await gravar('config/dp', { perfis: [{ id: 'p', nome: 'P', vrValorDiaCentavos: 30_00, vtValorDiaCentavos: 50_00 }] })
await gravar('postos/p', { nome: 'Portaria', descontoDoDiaPeloContrato: { motivos: { acidente: { vr: true } } } })
// The clause that keeps VR after an accident is dropped with valeDesde in July, yet the accident
// of 23 June is still expected to keep VR.
await gravar('postos/p', { descontoDoDiaPeloContrato: null, valeDesde: '2026-07-01' })
await gravar('funcionarios/ana', {
  nome: 'Ana',
  status: 'Ativo',
  empresaId: 'e1',
  admissao: '2026-06-21',
  salarioCentavos: 3000_00,
  usaVT: true,
  usaVR: true,
  perfilBeneficioId: 'p',
})
// 12x36 counted from the 21st gives five working days in June: 21, 23, 25, 27 and 29.
await gravar('escalas/ana', {
  funcionarioId: 'ana',
  postoId: 'p',
  status: 'Ativo',
  tipoJornada: '12x36',
  diaBase: '2026-06-21',
})
for (const [data, status, motivo] of [
  ['2026-06-21', 'Falta', 'suspensao'],
  ['2026-06-23', 'Atestado', 'acidente-trabalho'],
  ['2026-06-25', 'Atestado', 'atestado'],
]) {
  // The reason goes only into the second document.
  await gravar(`ocorrencias/${data}`, { funcionarioId: 'ana', data, status })
  await gravar(`ocorrencias_detalhe/${data}`, { funcionarioId: 'ana', data, status, motivo })
}
const lerOMes = () =>
  lerMesDaFolha(servidor.banco, AMBIENTE_DE_TESTE, { competencia: '2026-06', empresaId: 'e1', hoje: '2026-06-26' })

test('o Financeiro recebe só o efeito de cada dia, e com ele chega aos vales do RH', async () => {
  await entrarNoTeste(servidor, 'Financeiro')
  const efeitos = await ausenciasDoVale(PEDIDO)
  const [soTransporte, tudo] = [
    { vt: false, vr: true, va: true },
    { vt: false, vr: false, va: false },
  ]
  expect(efeitos).toEqual({ ana: { '2026-06-21': soTransporte, '2026-06-23': soTransporte, '2026-06-25': tudo } })

  const doRh = await lerOMes()
  // Emptying motivos leaves the server's effects as the one source for these days.
  const doFinanceiro = { ...doRh, motivos: new Map(), efeitosNosVales: new Map(Object.entries(efeitos)) }
  const [rh, financeiro] = [doRh, doFinanceiro].map(
    mes => calcularPessoaDaPrevia(mes, mes.quadro.get('ana')!).beneficios,
  )
  // VT is paid for 27 and 29; VR also for 21 and 23, where only transport is lost.
  expect([rh!.vt.pagos, rh!.vr.pagos]).toEqual([2, 4])
  expect(financeiro).toEqual(rh)
})

test('a empresa escolhe se o teto do transporte é o do mês cheio ou o dos dias de vínculo', async () => {
  const mes = await lerOMes()
  const desconto = (e1: boolean) => {
    const config = { ...mes.config, tetoVtProporcionalPorEmpresa: { e1 } }
    return calcularPessoaDaPrevia({ ...mes, config }, mes.quadro.get('ana')!).r.descontoVT
  }
  // At the usual 6%, 3000_00 gives a ceiling of 180_00, so the two paid days cost 100_00. Ten of
  // thirty days lower it to 60_00.
  expect([desconto(false), desconto(true)]).toEqual([100_00, 60_00])
})

test.each([
  ['Operacional', {}],
  ['Financeiro', { empresasPermitidas: ['e2'] }],
] as const)('é recusado a %s %j', async (papel, permissoes) => {
  // This write stays on the shared server, so the case that needs Financeiro to be admitted has to
  // run before it.
  await gravar(`usuarios/${servidor.uids[papel]}`, { permissoes })
  await entrarNoTeste(servidor, papel)
  await expect(ausenciasDoVale(PEDIDO)).rejects.toMatchObject({ code: 'permission-denied' })
})
