import { noServidor } from '@nuvem/cliente/funcoes'
import { AMBIENTE_DE_TESTE } from '@nuvem/servidor/paraTestes'
import { expect, test } from 'vitest'
import { gravarDias } from '@/afastamentos/ausencias/gravarLancamento'
import { diasDoLancamento, LANCAMENTO_EM_BRANCO } from '@/afastamentos/ausencias/lancamento'
import { calcularPeriodoDeFerias } from '@/afastamentos/ferias/calcularPeriodoDeFerias'
import {
  conferenciaDasFerias,
  montarFerias,
  type PedidoDeFerias,
  primeiroComSaldo,
  saldosParaLancar,
} from '@/afastamentos/ferias/lancamento'
import type { Ferias } from '@/afastamentos/tipos'
import { PARAMETROS_DO_DP_PADRAO } from '@/cadastro/parametros/padrao'
import type { Funcionario } from '@/cadastro/tipos'
import { fonteDaBase } from '@/data/base/fonte'
import { type Dia, diaDaSemana, diasDoMes } from '@/data/calendario/dias'
import { hoje } from '@/data/calendario/fuso'
import { addItem, updateItem } from '@/data/gravacao/itens'
import { leitorDeUmaVez } from '@/data/servidor/leitorDoAmbiente'
import { valoresCongeladosDasFerias } from '@/folha/ferias/recibo'
import { lerDevidos } from '@/folha/pagamentos/lerDevidos'
import { abrirCasa } from './paraTestes'

/* Férias em três partes: a segunda adia-se na véspera, já paga, e a pessoa adoece na terceira. */

const casa = await abrirCasa('2026-08-03', 'RH')
const { em, gravar, ler, banco, servidor } = casa
const desfazerPagamento =
  noServidor<typeof import('@/afastamentos/ferias/servidor/desfazerPagamentoDasFerias.funcao')>(
    'desfazerPagamentoDasFerias',
  )

await gravar('empresas/e1', { nome: 'Alfa', cnpj: '11222333000181' })
await gravar('postos/p1', { nome: 'Portaria', clienteId: 'c' })
for (const id of ['ana', 'bia']) {
  const ficha = { nome: id, status: 'Ativo', empresaId: 'e1', cargo: 'Porteiro', salarioCentavos: 3000_00 }
  await gravar(`funcionarios/${id}`, { ...ficha, admissao: '2025-07-01', pontoDesde: '2025-07-01' })
  const jornada = { tipoJornada: '5x2', horaEntrada: '08:00', horaSaida: '17:00', intervaloMin: 60 }
  await gravar(`escalas/${id}`, { funcionarioId: id, postoId: 'p1', status: 'Ativo', ...jornada })
}

const lidas = async (quem: string) => ({
  ficha: (await ler<Funcionario>('funcionarios')).find(({ id }) => id === quem)!,
  registros: (await ler<Ferias>('ferias')).filter(({ funcionarioId }) => funcionarioId === quem),
})

const idDe = new Map<string, string>()

/** O formulário das férias. Devolve o que ele recusa. */
async function lancar(
  nome: string,
  quem: string,
  parte: Partial<PedidoDeFerias>,
  apesarDele = false,
): Promise<string[]> {
  const { ficha, registros } = await lidas(quem)
  const pedido = { inicio: '', dias: 5, abono: 0, adiantar13: false, ...parte }
  const aquisitivo = primeiroComSaldo(saldosParaLancar(ficha, registros, hoje(), [], pedido.inicio))!
  const conferencia = conferenciaDasFerias({ ficha, pedido, aquisitivo, registrosDaPessoa: registros, hoje: hoje() })
  if (conferencia.erros.length && !apesarDele) return conferencia.erros
  idDe.set(nome, await addItem('ferias', montarFerias({ funcionario: ficha, pedido, aquisitivo, conferencia })))
  await servidor.gatilhos.esperar()
  return []
}

async function pagar(nome: string, quem: string, pagoEm = hoje()): Promise<number> {
  const id = idDe.get(nome)!
  const { ficha, registros } = await lidas(quem)
  const ferias = registros.find(umas => umas.id === id)!
  const pedido = { ferias, ficha, parametros: PARAMETROS_DO_DP_PADRAO, pagamento: pagoEm }
  const { recibo, remuneracaoBaseCentavos, mediaVariaveisCentavos } = calcularPeriodoDeFerias(pedido, fonteDaBase())
  const valores = valoresCongeladosDasFerias(recibo, remuneracaoBaseCentavos, mediaVariaveisCentavos)
  await updateItem('ferias', id, { status: 'Paga', pagoEm, valores })
  await servidor.gatilhos.esperar()
  return valores.liquidoCentavos
}

const diasUteis = (mes: string, exceto: readonly Dia[] = []) =>
  diasDoMes(mes).filter(dia => ![0, 6].includes(diaDaSemana(dia)) && !exceto.includes(dia))
const deAna = async (mes: string) => (await casa.folha(mes, 'e1')).pessoas.find(({ func }) => func.id === 'ana')!

test('as três partes, os dias vendidos e um adiantamento só', async () => {
  expect(await lancar('a1', 'ana', { inicio: '2026-09-14', dias: 14, abono: 6, adiantar13: true })).toEqual([])
  const outraMetade = { inicio: '2026-11-30', adiantar13: true }
  expect(await lancar('a2', 'ana', outraMetade)).toEqual([
    'A 1ª parcela do 13º de 2026 já se adianta nas férias de 14/09/2026.',
  ])
  await expect(lancar('a2', 'ana', outraMetade, true)).rejects.toThrow('já se adianta nas férias de 14/09/2026')
  expect(await lancar('a2', 'ana', { inicio: '2026-11-30' })).toEqual([])
  expect(await lancar('a3', 'ana', { inicio: '2026-12-14' })).toEqual([])
})

test('adiada na véspera, a parte já paga continua a explicar o dinheiro que o banco levou, até outra o contar', async () => {
  em('2026-11-27')
  const pago = await pagar('a2', 'ana')
  em('2026-11-29')
  await desfazerPagamento({ feriasId: idDe.get('a2')!, motivo: 'adiadas na véspera' })
  await updateItem('ferias', idDe.get('a2')!, { status: 'Cancelada' })
  const noExtrato = async () => {
    const devidos = await lerDevidos(
      leitorDeUmaVez(banco, AMBIENTE_DE_TESTE),
      { de: '2026-11-27', ate: '2026-11-27' },
      'ana',
    )
    return devidos.flatMap(({ oQue, funcionarioId, centavos }) =>
      oQue === 'ferias' && funcionarioId ? [centavos] : [],
    )
  }
  expect(await noExtrato()).toEqual([pago])
  em('2026-11-30')
  expect(await lancar('a4', 'ana', { inicio: '2027-01-11' })).toEqual([])
  await pagar('a4', 'ana', '2026-11-27')
  expect(await noExtrato()).toEqual([pago])
})

test('quem adoece nas férias goza-as até ao fim, e só depois contam os dias do atestado', async () => {
  em('2026-12-11')
  await pagar('a3', 'ana')
  em('2026-12-16')
  const atestado = { ...LANCAMENTO_EM_BRANCO, motivo: 'atestado', de: '2026-12-16', ate: '2026-12-23' }
  const dias = diasDoLancamento(atestado, { funcionarioId: 'ana', postoId: 'p1', grupoId: 'gripe' })
  await gravarDias(dias)
  em('2027-01-04')
  const [fora, trabalhados] = [
    ['2026-12-14', '2026-12-15', ...dias.map(({ data }) => data), '2026-12-25'],
    (mes: string) => diasUteis(mes, fora),
  ]
  await casa.baterPonto('ana', trabalhados('2026-12'))
  const { faltas, r } = await deAna('2026-12')
  expect([faltas, r.avosFerias, r.avosPagos]).toEqual([0, 5, 25])
})

test('as férias que se lançam depois de fechada a folha, que as descontou como faltas, não se pagam duas vezes', async () => {
  const DE_FERIAS = diasDoMes('2026-10').slice(4, 9)
  em('2026-11-03')
  await casa.baterPonto('bia', diasUteis('2026-10', [...DE_FERIAS, '2026-10-12']))
  await casa.baterPonto('ana', diasUteis('2026-10', ['2026-10-12']))
  const fechamento = await casa.fecharFolha('2026-10', 'e1', '2026-11-05')
  const acertar = async () => {
    const bia = (await casa.diferencas('2026-10', fechamento)).find(({ funcionarioId }) => funcionarioId === 'bia')!
    return [
      ...bia.propostas.map(({ natureza, valorCentavos }) => `${natureza} ${valorCentavos}`),
      ...bia.outras.map(({ rotulo }) => rotulo.split(':')[0]),
    ]
  }
  em('2026-11-10')
  expect(await lancar('b1', 'bia', { inicio: DE_FERIAS[0]! })).toEqual([])
  expect(await acertar()).toEqual([])
  await pagar('b1', 'bia')
  expect(await acertar()).toEqual(['Férias pagas depois de fechada a folha'])
})
