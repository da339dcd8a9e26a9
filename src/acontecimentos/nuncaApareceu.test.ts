/*
 * Follows two hires who never start and checks what payroll, deadlines and urgent pendencies still
 * expect of them. Ivo's admission was accepted by the government, so his leaving calls for a
 * cancellation request; Eva's was not, and her event simply ends up cancelled. oQueSeEspera
 * gathers the three views into one comparable object. The tests share one house and must run in
 * order, since the later ones read the state the first leaves behind.
 */
import { AMBIENTE_DE_TESTE } from '@nuvem/servidor/paraTestes'
import { expect, test } from 'vitest'
import { buscaDosCartoes, cartoesDeQuemNaoEntrou } from '@/afastamentos/rescisao/saldosDosCartoes'
import { empresaDeEnsaio } from '@/beneficios/contaCorrente/servidor/paraTestes'
import { pedidosDoAmbiente } from '@/beneficios/pedidos/servidor/guarda'
import { pedirAoEsocial } from '@/cadastro/esocial/pedirAoEsocial'
import { desligarFicha } from '@/cadastro/saida/fichaDeColaborador'
import { dicaDaSaida, erroDaSaida } from '@/cadastro/saida/ultimoDia'
import type { Funcionario } from '@/cadastro/tipos'
import { hoje } from '@/data/calendario/fuso'
import { CARGOS_COM_CBO, fichaPronta } from '@/esocial/admissao/paraTestes'
import { empresaPronta } from '@/esocial/empregador/paraTestes'
import { pendenciasDaPessoa } from '@/esocial/pessoas/cartao/pendenciasDaPessoa'
import type { EventoDaPessoa } from '@/esocial/pessoas/vinculo'
import { prazosDeAdmissaoEDesligamento } from '@/esocial/prazos/prazosDeAdmissaoEDesligamento'
import { abrirCasa, oGovernoAceita } from './paraTestes'

/*
 * Aceitos em dezembro, para começar no dia 14. Ivo desiste antes, já admitido no eSocial; Eva não aparece, com a admissão por
 * aprovar. Os cartões de janeiro já estavam carregados.
 */

const casa = await abrirCasa('2026-12-07')
const empresaId = 'ensaio'
const empresa = await empresaDeEnsaio(casa.banco, AMBIENTE_DE_TESTE, '2026-12', { rh: {}, financeiro: {} })
const { id: _, ...pronta } = empresaPronta()
await casa.gravar(`empresas/${empresaId}`, pronta)
await casa.gravar(`esocial_config/${empresaId}`, { ambiente: 'producao' })
await casa.gravar('config/dp', { compras: { adminPreparaEAprovaBeneficio: true }, cargos: CARGOS_COM_CBO })

const eventos = () => casa.ler<EventoDaPessoa>('esocial_eventos')
async function aceitarCandidato(id: string, nome: string, cpf: string) {
  await empresa.admitir(id, cpf, fichaPronta({ id, nome, cpf, matricula: id, empresaId, admissao: '2026-12-14' }))
  await casa.servidor.gatilhos.esperar()
}

await aceitarCandidato('ivo', 'Ivo', '52998224725')
// Has to run between the two admissions: only Ivo's event exists to be accepted, and Eva's is
// still waiting afterwards.
await oGovernoAceita(casa)
await aceitarCandidato('eva', 'Eva', '11144477735')
const enviado = { numeroOperadora: '7', formaPagamento: 'pix', vencimento: '2026-12-09' }
// January's cards are bought and marked as sent while both still count as hires, which is what the
// second test finds.
for (const beneficio of ['VT', 'VR'] as const)
  await empresa.agir('rh', await empresa.comprar('2027-01', beneficio), 'marcar-enviado', enviado)

/** O que cada sala ainda espera dos dois. */
async function oQueSeEspera() {
  const [fichas, todos, folha] = [
    await casa.ler<Funcionario>('funcionarios'),
    await eventos(),
    await casa.folha('2026-12'),
  ]
  const prazos = { ambiente: 'producao', empresaId, competencia: '2026-12', hoje: hoje() } as const
  // Each deadline is cut to a name and a code, or to "cancelar" when its text asks for the hiring
  // to be cancelled.
  return {
    folha: [...folha.pessoas, ...folha.saidas].map(({ func }) => func.nome),
    prazos: prazosDeAdmissaoEDesligamento({ ...prazos, eventos: todos, funcionarios: fichas }).map(
      ({ nome, codigo, texto }) => `${nome}: ${texto.includes('cancele a contratação') ? 'cancelar' : codigo}`,
    ),
    urgente: fichas.flatMap(ficha =>
      pendenciasDaPessoa(
        {
          ficha,
          ambiente: 'producao',
          eventos: todos.filter(({ referencia }) => referencia?.funcionarioId === ficha.id),
        },
        false,
      ).flatMap(({ id, urgente }) => (urgente ? `${ficha.nome}: ${id}` : [])),
    ),
  }
}
const NADA = { folha: [], prazos: [], urgente: [] }

test('quem não chega a começar não se admite, não se desliga nem se paga; do governo só sai quem lá estava', async () => {
  expect((await oQueSeEspera()).prazos).toEqual(['Eva: S-2200'])
  casa.em('2026-12-11')
  await desligarFicha('ivo', hoje())
  casa.em('2026-12-16')
  const vespera = '2026-12-13'
  const deEva = { admissao: '2026-12-14' }
  // With a start on the 14th, the hint offers the eve, the 13th, and the check returns false,
  // meaning no error. A date a year earlier is still refused, so only the eve is shown to be an
  // exception.
  expect([dicaDaSaida(deEva, hoje()), erroDaSaida(deEva, vespera)]).toEqual([
    expect.stringContaining('13/12/2026'),
    false,
  ])
  expect(erroDaSaida(deEva, '2025-12-15')).toContain('não pode ser antes da admissão')
  await desligarFicha('eva', vespera)
  await casa.servidor.gatilhos.esperar()
  // Eva leaves nothing to do. Ivo, already accepted, shows up both as a deadline and as an urgent
  // pendency.
  expect(await oQueSeEspera()).toEqual({ ...NADA, prazos: ['Ivo: cancelar'], urgente: ['Ivo: cancelarContratacao'] })
  expect((await eventos()).map(({ rotulo, situacao }) => `${rotulo}: ${situacao}`).sort()).toEqual([
    'Eva: cancelado',
    'Ivo: aceito',
  ])

  const pedido = { acao: 'cancelarContratacao', empresaId, funcionarioId: 'ivo', motivo: 'Nunca apareceu' } as const
  await pedirAoEsocial<typeof import('@/esocial/pessoas/contratacao/servidor/cancelarContratacao.acao')>(pedido)
  // The deadline goes as soon as the request is made, before the government answers it.
  expect((await oQueSeEspera()).prazos).toEqual([])
  await oGovernoAceita(casa)
  expect(await oQueSeEspera()).toEqual(NADA)
})

test('o que já se carregou nos cartões fica dito na ficha', async () => {
  const pedidos = await pedidosDoAmbiente(casa.banco, AMBIENTE_DE_TESTE).pedidos(buscaDosCartoes('2026-12'), 'ivo')
  // The non-breaking space in each formatted amount is swapped for a plain one, so the expected
  // text can be typed normally.
  expect(cartoesDeQuemNaoEntrou('ivo', pedidos).map(texto => texto.replace('\u00a0', ' '))).toEqual([
    'Vale-refeição de 01/2027, R$ 600,00',
    'Vale-transporte (Jaé) de 01/2027, R$ 150,00',
  ])
})

test('quem afinal vem admite-se de novo', async () => {
  // Only two fields are written, and the rest of Eva's record stays as it was. Clearing the
  // leaving date puts her back on the payroll and makes the S-2200 due again, although her first
  // event was cancelled.
  await casa.gravar('funcionarios/eva', { status: 'Ativo', desligamentoEm: '' })
  expect(await oQueSeEspera()).toEqual({ folha: ['Eva'], prazos: ['Eva: S-2200'], urgente: [] })
})
