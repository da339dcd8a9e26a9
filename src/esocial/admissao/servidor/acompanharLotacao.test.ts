/*
 * Checks that a change of posto, or a manual exception, that puts a person under another sindicato
 * leaves an S-2206 draft with the right day and CNPJ, and that undoing the change removes or
 * corrects it. One simulated house, opened once, serves all the tests, so each person has an id of
 * their own. The helpers write fichas and postings, wait for the gatilhos that react to them and
 * read esocial_eventos back. Dates are reckoned from hoje(), which follows the clock that em()
 * moves.
 */
import { expect, test } from 'vitest'
import { abrirCasa } from '@/acontecimentos/paraTestes'
import { pedirAoEsocial } from '@/cadastro/esocial/pedirAoEsocial'
import type { Funcionario } from '@/cadastro/tipos'
import { convencao, ligadas, SINDICATOS, versoes } from '@/convencoes/regua/paraTestes'
import { gravarExcecaoManual } from '@/convencoes/sindicatos/pessoas/gravarExcecaoManual'
import { somarDias } from '@/data/calendario/dias'
import { hoje } from '@/data/calendario/fuso'
import { criarLotacao, gravarLotacao } from '@/escalas/lotar/gravarLotacao'
import { salvarEdicao } from '@/escalas/lotar/salvarEdicao'
import type { Lotacao } from '@/escalas/tipos'
import { empresaPronta } from '../../empregador/paraTestes'
import type { EventoEsocial } from '../../tipos'
import { CARGOS_COM_CBO, fichaPronta } from '../paraTestes'

const { gravar, ler, em, servidor, rotina } = await abrirCasa('2026-05-04')
const NITEROI = '11444777000161'
const JORNADA = { tipoJornada: '12x36', horaEntrada: '07:00', horaSaida: '19:00', diaBase: '2026-05-01' }

await gravar('empresas/e1', empresaPronta())
await gravar('esocial_config/e1', { ambiente: 'falso' })
await gravar('config/dp', { cargos: CARGOS_COM_CBO, ...ligadas() })
// 'cidade' gets the Niterói CNPJ in place of its own, so finding it in an event shows that the
// person came under that sindicato.
for (const { id, ...sindicato } of SINDICATOS)
  await gravar(`sindicatos/${id}`, { ...sindicato, ...(id === 'cidade' && { cnpj: NITEROI }) })
// Both sindicatos need a convention; 'do-cidade' is also the instrument that porExcecao points to.
for (const sindicatoLaboralId of ['estado', 'cidade']) {
  const { id, ...dele } = convencao(`do-${sindicatoLaboralId}`, { sindicatoLaboralId, versoes: versoes() })
  await gravar(`instrumentos/${id}`, dele)
}
await gravar('postos/rio', { nome: 'Rio', uf: 'RJ', municipio: 'Rio de Janeiro' })
// The two postos differ in municipio, and that is what makes a move from 'rio' to 'cais' change
// the sindicato.
await gravar('postos/cais', { nome: 'Cais', uf: 'RJ', municipio: 'Niterói' })

const lotacaoDe = async (id: string) =>
  (await ler<Lotacao>('escalas')).find(um => um.funcionarioId === id && um.status === 'Ativo')!

/**
 * Edits the open posting in place and repeats the same jornada, so the posto is all that changes.
 * An empty postoId sends the person to the reserva técnica. The wait at the end is needed because
 * the S-2206 comes from gatilhos that the write sets off.
 */
async function transferir(id: string, postoId: string, aPartirDe = hoje()) {
  const aberta = await lotacaoDe(id)
  const cadastros = { postoDe: () => undefined, pessoaDe: () => undefined }
  await salvarEdicao({ aberta, form: { ...JORNADA, postoId, diasAjustados: [] }, aPartirDe, hoje: hoje(), cadastros })
  await servidor.gatilhos.esperar()
}

/**
 * Closes one posting and creates another, so the change is spread over two records instead of an
 * edit to one. From 4 May with diasSemPosto 3, the old posting closes on 5 May and the new one
 * opens on 8 May, the day the S-2206 must carry.
 */
async function deUmPostoParaOutro(id: string, diasSemPosto = 0) {
  em(somarDias(hoje(), 1))
  const { id: escalaId } = await lotacaoDe(id)
  await gravarLotacao(escalaId, { status: 'Inativo' }, { encerradaEm: hoje() })
  em(somarDias(hoje(), diasSemPosto))
  await criarLotacao({ ...JORNADA, funcionarioId: id, postoId: 'cais', status: 'Ativo' }, [])
  await servidor.gatilhos.esperar()
}

/**
 * Moves the person to the other sindicato with the posting untouched: the exception counts from
 * `desde`, which may be a day still to come.
 */
async function porExcecao(id: string, desde: string) {
  const ficha = (await ler<Funcionario>('funcionarios')).find(um => um.id === id)!
  const decisao = { instrumentoId: 'do-cidade', desde, motivo: 'Parecer do jurídico', por: 'Marta' }
  await gravarExcecaoManual([ficha], decisao)
  await servidor.gatilhos.esperar()
}

/**
 * Stops short of the S-2200. The tests where the admission comes late start here; the others go
 * through admitir.
 */
async function cadastrar(id: string, admissao = '2026-02-02') {
  await gravar(`funcionarios/${id}`, fichaPronta({ id, matricula: id, empresaId: 'e1', admissao }))
  await criarLotacao({ ...JORNADA, funcionarioId: id, postoId: 'rio', status: 'Ativo' }, [])
  await servidor.gatilhos.esperar()
}

async function admitir(id: string, admissao?: string) {
  await cadastrar(id, admissao)
  await gerarAdmissao(id)
}

async function gerarAdmissao(id: string) {
  await pedirAoEsocial<typeof import('../../eventos/servidor/gerar.acao')>({
    ...{ acao: 'gerar', empresaId: 'e1', codigo: 'S-2200' },
    referencia: { tipo: 'pessoa', funcionarioId: id },
  })
  await servidor.gatilhos.esperar()
}

/**
 * Keeps the drafts alone, as pairs of day and CNPJ, so an empty list means nothing is waiting to
 * be informed. An S-2200 has no dtAlteracao, and its pairs begin with undefined.
 */
const alteracoes = async (id: string, codigo = 'S-2206') =>
  (await ler<EventoEsocial<{ dtAlteracao: string; contrato: { cnpjSindCategProf: string } }>>('esocial_eventos'))
    .filter(um => um.codigo === codigo && um.referencia?.funcionarioId === id && um.situacao === 'rascunho')
    .map(({ entrada }) => [entrada?.dtAlteracao, entrada?.contrato.cnpjSindCategProf])

test.each([
  ['ana', 'transferida hoje', () => transferir('ana', 'cais')],
  ['bia', 'que deixa um posto e começa noutro', () => deUmPostoParaOutro('bia')],
  ['rute', 'que espera três dias por outro posto', () => deUmPostoParaOutro('rute', 3)],
  [
    'gal',
    'que passa três dias na reserva técnica',
    async () => {
      em(somarDias(hoje(), 1))
      await transferir('gal', '')
      // Leaving a posto for the reserva is not yet a change of sindicato; the S-2206 is born with
      // the next posto, three days later.
      expect(await alteracoes('gal')).toEqual([])
      em(somarDias(hoje(), 3))
      await transferir('gal', 'cais')
    },
  ],
  [
    'lia',
    'transferida de amanhã em diante',
    async () => {
      await transferir('lia', 'cais', somarDias(hoje(), 1))
      expect(await alteracoes('lia')).toEqual([])
      em(somarDias(hoje(), 1))
      // Nothing is written on the day the transfer starts to count, so no gatilho runs then and
      // the routine has to find it.
      await rotina('eventosPorGerar')
    },
  ],
  ['nina', 'que fica no posto e passa por exceção', () => porExcecao('nina', hoje())],
  [
    'olga',
    'que fica no posto e passa amanhã por exceção',
    async () => {
      await porExcecao('olga', somarDias(hoje(), 1))
      expect(await alteracoes('olga')).toEqual([])
      em(somarDias(hoje(), 1))
      await rotina('eventosPorGerar')
    },
  ],
])('%s, %s, para a área de outro sindicato, tem a mudança a informar ao governo', async (id, _, mudar) => {
  await admitir(id)
  expect(await alteracoes(id)).toEqual([])
  await mudar()
  expect(await alteracoes(id)).toEqual([[hoje(), NITEROI]])
})

test.each([
  ['vera', 'outro posto', () => transferir('vera', 'cais')],
  ['zeca', 'uma exceção', () => porExcecao('zeca', hoje())],
])('%s, que o governo só admitiu depois de %s, tem o sindicato de agora a informar', async (id, _, mudar) => {
  await cadastrar(id)
  // Registration, change and admission fall on different days: from 4 May, the change is on the
  // 5th and the S-2200 is generated on the 7th, yet the S-2206 must be dated the 5th.
  em(somarDias(hoje(), 1))
  await mudar()
  const dia = hoje()
  em(somarDias(hoje(), 2))
  await gerarAdmissao(id)
  const [admissao] = await doDia(id, 'S-2200')
  const aprovar = { acao: 'aprovar', eventoIds: [admissao!.id] }
  await pedirAoEsocial<typeof import('../../eventos/servidor/aprovar.acao')>(aprovar)
  await servidor.gatilhos.esperar()
  expect((await doDia(id, 'S-2200')).map(({ situacao }) => situacao)).toEqual(['aceito'])
  expect(await alteracoes(id)).toEqual([[dia, NITEROI]])
})

test('a transferência que se desfaz leva com ela a mudança que não se chegou a informar', async () => {
  await admitir('eva')
  await transferir('eva', 'cais')
  await transferir('eva', 'rio')
  expect(await alteracoes('eva')).toEqual([])
})

/**
 * Unlike alteracoes, also returns events already sent, answered or cancelled; 'descartado' alone
 * stays out. A test further up uses it, which works because test callbacks run after the module
 * has loaded.
 */
const doDia = async (id: string, codigo = 'S-2206') =>
  (await ler<EventoEsocial>('esocial_eventos')).filter(
    um => um.codigo === codigo && um.referencia?.funcionarioId === id && um.situacao !== 'descartado',
  )

test.each(['aceito', 'rejeitado'] as const)(
  'a transferência que se desfaz enquanto o governo recebia a mudança acerta-se quando ele responde: %s',
  async situacao => {
    const id = `iris-${situacao}`
    await admitir(id)
    await transferir(id, 'cais')
    const [evento] = await doDia(id)
    // The event has to pass through 'enviado', since the gatilho that handles the answer looks for
    // that situation in the earlier state.
    await gravar(`esocial_eventos/${evento!.id}`, { situacao: 'enviado' })
    await transferir(id, 'rio')
    await gravar(`esocial_eventos/${evento!.id}`, { situacao, recibo: `1.1.${'1'.repeat(19)}` })
    const ficaram = (await doDia(id)).map(um => um.situacao)
    // An accepted change stays and a new draft corrects it; a rejected one never counted, so it is
    // cancelled with nothing in its place. Sorted because the reading order is not part of the
    // check.
    expect(ficaram.sort()).toEqual(situacao === 'aceito' ? ['aceito', 'rascunho'] : ['cancelado'])
    expect((await alteracoes(id)).flat()).not.toContain(NITEROI)
  },
)

test.each(['rascunho', 'aceito'] as const)(
  'desfeito o aumento do dia em que a pessoa também mudou de posto, com a mudança em %s, o sindicato novo continua a informar-se',
  async situacao => {
    const id = `promovida-${situacao}`
    await admitir(id)
    const { salarioCentavos } = fichaPronta({})
    // Raise and transfer share a day, and a day has one S-2206, so the same event carries both.
    // Taking back the raise must neither drop it nor ask for its exclusion through an S-3000.
    const aumento = { aPartirDe: hoje(), em: 'agora', motivo: 'aumento', antes: { salarioCentavos } }
    const vigenciasContratuais = [{ ...aumento, muda: { salarioCentavos: 300_000 } }]
    await gravar(`funcionarios/${id}`, { salarioCentavos: 300_000, vigenciasContratuais })
    await transferir(id, 'cais')
    const [evento] = await doDia(id)
    if (situacao === 'aceito')
      await gravar(`esocial_eventos/${evento!.id}`, { situacao, recibo: `1.1.${'1'.repeat(19)}` })
    await gravar(`funcionarios/${id}`, { salarioCentavos, vigenciasContratuais: [] })
    expect(await alteracoes(id)).toEqual([[hoje(), NITEROI]])
    expect(await doDia(id, 'S-3000')).toEqual([])
  },
)

test('acabadas as convenções, e as novas por assinar, a admissão e a mudança de posto levam o sindicato do lugar', async () => {
  em('2027-01-20')
  await admitir('davi', hoje())
  expect(await alteracoes('davi', 'S-2200')).toEqual([[undefined, SINDICATOS[0]!.cnpj]])
  em('2027-01-25')
  await transferir('davi', 'cais')
  expect(await alteracoes('davi')).toEqual([['2027-01-25', NITEROI]])
})
