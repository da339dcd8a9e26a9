/*
 * Tests how an employee record becomes the admission event S-2200 and the change events S-2205 and
 * S-2206. A ready-made record is altered in one or two points, turned into an entry together with
 * the company, jobs and postings, and assembled into XML or a list of pending items. The later
 * tests look at the pieces behind this: which salary, schedule and employment bond hold on a given
 * day, and what the registers still lack.
 */
import { expect, test } from 'vitest'
import type { EsocialDaEmpresa, EsocialDaFicha, Funcionario } from '@/cadastro/tipos'
import { pisValido } from '@/data/texto/documento'
import type { Lotacao } from '@/escalas/tipos'
import { empresaPronta } from '../empregador/paraTestes'
import { contextoDeEnsaio } from '../montagem/contexto'
import { errosDoEvento, testeComEsquemas } from '../montagem/paraTestes'
import { pendenciasDaMontagem, type ResultadoDaMontagem } from '../montagem/resultado'
import { entradaDaAlteracaoCadastral, entradaDaAlteracaoContratual, montarS2205, montarS2206 } from './alteracoes'
import { categoriaDoTrabalhador } from './categoria'
import { diaDaChegada, fichaNoVinculoDe, matriculaNoEsocial } from './contrato'
import { entradaDaAdmissao } from './entradaDaAdmissao'
import { montarS2200 } from './montarS2200'
import { CARGOS_COM_CBO, fichaPronta } from './paraTestes'
import { pendenciasDaAdmissao, pendenciasDaAdmissaoNoEsocial, pendenciasDoEmpregador } from './pendenciasDaAdmissao'

const contexto = contextoDeEnsaio(empresaPronta(), '2026-12-20')!
const cadastro = (esocial: EsocialDaEmpresa = {}, lotacoes: Lotacao[] = []) => ({
  empresa: empresaPronta(esocial),
  cargos: CARGOS_COM_CBO,
  lotacoes,
})
const admitir = (ficha: Funcionario, onde = cadastro()) => montarS2200(entradaDaAdmissao(ficha, onde), contexto)
/**
 * Works on successful results too, since an event can be assembled and still carry warnings. In
 * the schedule test below, presumida gives both XML and four keys.
 */
const chaves = (resultado: ResultadoDaMontagem) => pendenciasDaMontagem(resultado).map(({ chave }) => chave)
/**
 * Throws with the pending keys, so a record that unexpectedly fails to assemble shows its cause in
 * the test output.
 */
function xmlDe(resultado: ResultadoDaMontagem): string {
  if (!resultado.ok) throw new Error(chaves(resultado).join())
  return resultado.xml
}

const EXPERIENCIA = { vinculo: 'CLT - Contrato Experiência', experienciaDias: 45, experienciaProrrogacaoDias: 45 }
const VEIO = { cnpjAnterior: '11.444.777/0001-61', matriculaAnterior: '77', dtTransf: '2026-06-01' }
/**
 * Starts from the ready record's own working hours and changes only the given fields, so a pending
 * item comes from that change.
 */
const jornada = (mais: object): EsocialDaFicha => ({ jornada: { ...fichaPronta().esocial?.jornada, ...mais } })

test.each([
  ['Freelancer', 'contribuinte_individual 701 undefined'],
  ['PJ / Terceirizado', 'fora null undefined'],
  ['Estagiário', 'sem_vinculo 901 undefined'],
  ['Jovem Aprendiz', 'empregado 103 2'],
  ['CLT - Contrato Experiência', 'empregado 101 2'],
  ['Efetivo com CNPJ', 'empregado 101 1'],
])('o vínculo "%s"', (vinculo, esperado) => {
  // The record always brings category 111 here, yet it appears in none of the expected results:
  // for these rows the bond decides. A missing tpContr is printed as the word undefined.
  const { vai, categoria, tpContr } = categoriaDoTrabalhador({ vinculo, esocial: { categoria: '111' } })
  expect(`${vai} ${categoria} ${tpContr}`).toBe(esperado)
})

testeComEsquemas('a admissão e as duas alterações passam no esquema, com todos os grupos', () => {
  // Fills the optional groups together. The name holds markup characters and the address
  // complement has fifty letters, so the XML must also cope with escaping and long text.
  const completa = fichaPronta(
    { ...EXPERIENCIA, nome: 'Ana <&> Lima', email: 'ana@example.com', complemento: 'x'.repeat(50) },
    {
      nmSoc: 'Ana',
      dtBase: 3,
      transferencia: VEIO,
      deficiencia: { visual: true, observacao: 'Monocular' },
      dependentes: [{ nome: 'Bia Lima', tpDep: '99', dtNascto: '2015-01-01', cpf: '529.982.247-25' }],
    },
  )
  // The two apprentices differ in indAprend and in the field that carries the CNPJ, so both forms
  // of the group go through the schema.
  const aprendiz = (dados: EsocialDaFicha['aprendiz']) =>
    fichaPronta({ vinculo: 'Jovem Aprendiz' }, { aprendiz: { fimDoContrato: '2027-12-01', ...dados } })
  for (const ficha of [
    completa,
    fichaPronta({ admissao: '1988-10-04', dataNasc: '1965-01-01' }, { dtOpcFGTS: '1988-10-04' }),
    aprendiz({ indAprend: '1', cnpjEntQual: VEIO.cnpjAnterior }),
    aprendiz({ indAprend: '2', nrInsc: VEIO.cnpjAnterior }),
  ])
    for (const montado of [
      admitir(ficha),
      montarS2205(entradaDaAlteracaoCadastral(ficha, 'norte', '2026-07-01'), contexto),
      montarS2206(entradaDaAlteracaoContratual(ficha, cadastro(), '2026-07-01'), contexto),
    ])
      expect(errosDoEvento(xmlDe(montado))).toEqual([])
})

test('o que a admissão escreve', () => {
  const xml = xmlDe(admitir(fichaPronta(EXPERIENCIA)))
  // The trial contract runs 45 + 45 = 90 days. Counting the first day, 90 days from 2026-03-02 end
  // on 2026-05-30, the date expected in dtTerm.
  for (const trecho of ['<dtTerm>2026-05-30<', '<nrLograd>S/N<', '<estCiv>5<', '<infoCota>N<', '<qtdHrsSem>42.00<'])
    expect(xml).toContain(trecho)
  expect(xmlDe(admitir(fichaPronta({}, { deficiencia: { reabilitado: true } })))).toContain('<infoCota>S<')
  const comTelefone = (tel: string) => xmlDe(admitir(fichaPronta({ tel })))
  expect(comTelefone('(51) 98765-4321')).toContain('<fonePrinc>51987654321<')
  // Both numbers have the same eleven digits, 51987654321. Only the leading plus tells them apart,
  // so it has to be looked at before the punctuation is stripped.
  expect(comTelefone('+51 987 654 321')).not.toContain('fonePrinc')
  const cadIni = (esocial: EsocialDaEmpresa) => entradaDaAdmissao(fichaPronta(), cadastro(esocial)).contrato.cadIni
  const entrou = { jaNoGoverno: { desde: '2026-04' } }
  // No start date with the government gives null, a start in 2026-04 gives S, and adding a company
  // opening on 2026-04-20 turns it into N.
  expect([cadIni({}), cadIni(entrou), cadIni({ ...entrou, dataAbertura: '2026-04-20' })]).toEqual([null, 'S', 'N'])
})

test('cada evento leva o salário registrado no dia dele, e não o de hoje nem o retroativo', () => {
  const salario = (aPartirDe: string, de: number, para: number, dtEf: string | null = null) => ({
    aPartirDe,
    dtEf,
    motivo: 'dissidio',
    em: aPartirDe,
    antes: { salarioCentavos: de },
    muda: { salarioCentavos: para },
  })
  // Amounts are in cents. The second raise starts in August but takes effect back in March, which
  // must not leak into the earlier events.
  const vigenciasContratuais = [salario('2026-05-01', 2000, 2100), salario('2026-08-01', 2100, 2200, '2026-03-02')]
  const ficha = fichaPronta({ salarioCentavos: 2200, vigenciasContratuais })
  // The admission takes the amount before the first change, 2000, and not the 2200 now on the
  // record.
  expect(entradaDaAdmissao(ficha, cadastro()).contrato.salarioCentavos).toBe(2000)
  // Each change carries its own new amount and its own dtEf: May stays at 2100 with none, and
  // August has 2200 with the retroactive date.
  expect(['2026-05-01', '2026-08-01'].map(dia => entradaDaAlteracaoContratual(ficha, cadastro(), dia))).toMatchObject([
    { contrato: { salarioCentavos: 2100 }, dtEf: null },
    { contrato: { salarioCentavos: 2200 }, dtEf: '2026-03-02' },
  ])
})

// The lists are compared whole and in order, so an extra item fails as well as a missing one. A PJ
// with an empty CPF reports only the bond, as nothing else matters once the person is not
// admitted. The company opens on 2020-01-01: an admission one day earlier is pending, unless the
// person came by transfer. The last two rows sit on either side of a limit: the same part-time
// code passes on 2026-11-22 and is pending on 2026-11-23.
test.each<[Partial<Funcionario>, EsocialDaFicha, string[]]>([
  [{ vinculo: 'PJ', cpf: '' }, {}, ['pessoa.vinculo']],
  [{ vinculo: '', tipoJornada: 'Freelancer' }, {}, ['pessoa.vinculo']],
  [{ cpf: '111', cep: '2' }, { racaCor: '6' }, ['pessoa.cpf', 'pessoa.racaCor', 'pessoa.endereco.cep']],
  [{ nome: 'Ana 👷🏽‍♀️ Lima' }, {}, ['pessoa.nome.caracteres']],
  [{}, { paisNascto: '063', paisNac: '063' }, ['pessoa.imigrante']],
  [
    { cargo: 'Vigia', salarioCentavos: 0 },
    { cnpjSindCategProf: '' },
    ['contrato.cbo', 'contrato.salario', 'contrato.sindicato'],
  ],
  [{ vinculo: 'Jovem Aprendiz' }, {}, ['contrato.dtTerm', 'contrato.aprendiz']],
  [{ admissao: '2019-12-31' }, {}, ['contrato.antesDaAbertura']],
  [{ admissao: '2019-12-31' }, { transferencia: VEIO }, []],
  [{}, { transferencia: { ...VEIO, dtTransf: '2026-03-02' } }, ['transferencia.dia']],
  [{}, jornada({ qtdHrsSem: 100 }), ['contrato.jornada.horas']],
  [{ admissao: '2026-11-22' }, jornada({ tmpParc: '2' }), []],
  [{ admissao: '2026-11-23' }, jornada({ tmpParc: '2' }), ['contrato.jornada.12x36', 'contrato.jornada.teto']],
])('pendências de %j %j', (ficha, esocial, esperadas) =>
  expect(chaves(admitir(fichaPronta(ficha, esocial), cadastro({ dataAbertura: '2020-01-01' })))).toEqual(esperadas),
)

test('o empregado que também cobre um posto por diária é admitido como os outros; sem vínculo escrito, é freelancer', () => {
  // Here the freelancer type is on the posting, while the table above has it on the record itself.
  // It counts only when the record's own bond is empty.
  const diaria = { id: 'd', funcionarioId: fichaPronta().id, postoId: 'b', status: 'Ativo', tipoJornada: 'Freelancer' }
  const comDiaria = cadastro({}, [diaria as Lotacao])
  expect(chaves(admitir(fichaPronta(), comDiaria))).toEqual([])
  expect(chaves(admitir(fichaPronta({ vinculo: '' }), comDiaria))).toEqual(['pessoa.vinculo'])
})

test('o evento corrigido mais tarde leva a escala do dia dele, ainda que ela tenha mudado ou a pessoa já tenha saído', () => {
  // The empty working hours force the schedule to be taken from the posting.
  const ficha = fichaPronta({ desligamentoEm: '2026-11-30' }, { jornada: {} })
  const encerrada = {
    id: 'l',
    funcionarioId: ficha.id,
    postoId: 'p',
    status: 'Inativo',
    tipoJornada: '5x2',
    noPostoDesde: ficha.admissao,
    alteracaoDaEscala: { encerradaEm: '2026-12-01' },
    jornadasAnteriores: [{ ate: '2026-06-30', tipoJornada: '12x36', horaEntrada: '19:00', horaSaida: '07:00' }],
  } as unknown as Lotacao
  const daqui = cadastro({}, [encerrada])
  // The admission falls in the stretch that ended on 2026-06-30, so it gets the old 12x36 night
  // shift, although the posting now says 5x2 and is inactive.
  expect(entradaDaAdmissao(ficha, daqui).contrato.horario).toMatchObject({ tpJornada: '2', horNoturno: true })
  // One day after that stretch ends, the current 5x2 applies.
  expect(entradaDaAlteracaoContratual(ficha, daqui, '2026-07-01').contrato.horario.tpJornada).not.toBe('2')
})

test('a jornada que a ficha não tem sai da escala, com aviso; a que diverge, também avisa', () => {
  const noite = {
    id: 'l',
    funcionarioId: 'ana',
    status: 'Ativo',
    tipoJornada: '12x36',
    horaEntrada: '19:00',
    horaSaida: '07:00',
  }
  const onde = cadastro({}, [noite as Lotacao])
  // With no hours on the record, they come from the posting: twelve hours every two days make
  // seven shifts in a fortnight, 84 hours, or 42 a week.
  const presumida = admitir(fichaPronta({}, { jornada: null }), onde)
  expect(xmlDe(presumida)).toContain(
    '<qtdHrsSem>42.00</qtdHrsSem><tpJornada>2</tpJornada><tmpParc>0</tmpParc><horNoturno>S<',
  )
  expect(chaves(presumida)).toHaveLength(4)
  // The ready record has its own hours, so nothing is presumed and the difference from the posting
  // is the single warning.
  expect(chaves(admitir(fichaPronta(), onde))).toEqual(['contrato.jornada.divergeDaEscala'])
  const meioDia = (id: string, horaEntrada: string, horaSaida: string) =>
    ({ ...noite, id, postoId: id, tipoJornada: '5x2', horaEntrada, horaSaida }) as Lotacao
  // Two half-day postings make one working day, and the text must run from the start of the first
  // to the end of the second.
  const emDois = [meioDia('a', '08:00', '12:00'), meioDia('b', '13:00', '17:00')] as const
  // The stamps are five minutes apart and only the second posting says since when it holds. The
  // joined hours must come out the same as without any stamps.
  const registrados = [{ criadoEm: '2026-12-01T12:00:00Z' }, { criadoEm: '2026-12-01T12:05:00Z' }]
  const soDepois = emDois.map((lotacao, i) => ({ ...lotacao, ...registrados[i] }) as unknown as Lotacao)
  // O segundo posto pergunta desde quando; o primeiro, não.
  soDepois[1]!.noPostoDesde = fichaPronta().admissao
  for (const lotacoes of [[...emDois], soDepois])
    expect(xmlDe(admitir(fichaPronta({}, { jornada: { qtdHrsSem: 40 } }), cadastro({}, lotacoes)))).toContain(
      'das 08:00 às 17:00',
    )
})

test('antes de gerar: de quem o sistema anterior admitiu, na produção, só importa a matrícula', () => {
  // An empty admissaoNoGoverno is enough to mark someone as admitted through the earlier system.
  // CPF and matricula are blank on purpose, to see which environment asks for them.
  const ficha = fichaPronta({ cpf: '', matricula: '' }, { admissaoNoGoverno: {} })
  const em = (ambiente: 'producao' | 'restrita', mais = {}) =>
    pendenciasDaAdmissaoNoEsocial({ ...ficha, ...mais }, { ...cadastro(), ambiente }).map(({ onde }) => onde?.campo)
  expect(em('producao')).toEqual(['esocial.matriculaNoEsocial'])
  expect(em('restrita')).toEqual(['cpf', 'matricula'])
  // Someone who left long ago has nothing pending, even with both fields blank.
  expect(em('restrita', { desligamentoEm: '2020-01-01' })).toEqual([])
})

test('o que falta nos cadastros', () => {
  // By the usual PIS rule, 1205641254 gives a weighted sum of 149, remainder 6 by 11, and so the
  // digit 5: the number ending in 5 passes and the one ending in 8 fails, dots and dash aside.
  expect(['00000000000', '120.56412.54-5', '120.56412.54-8', '1'].map(pisValido)).toEqual([true, true, false, false])
  // Puts the ready flag ahead of the fields, because the two are independent: a record can be
  // ready and still list things to complete.
  const faltas = (ficha: Partial<Funcionario>) => {
    const { pronto, pendencias } = pendenciasDaAdmissao(fichaPronta(ficha), CARGOS_COM_CBO)
    return [pronto, ...pendencias.map(({ campo }) => campo)]
  }
  // O evento não leva o PIS nem o nome da mãe: quem está no primeiro emprego admite-se sem eles.
  expect(faltas({ cargo: 'vigilante ', cep: '', logradouro: '' })).toEqual([true, 'pis', 'nomeMae', 'endereco'])
  // An invalid CPF and a job with no CBO do block the admission, unlike the gaps in the case
  // above.
  expect(faltas({ cpf: '1', pis: '12056412545', nomeMae: 'Maria', cargo: 'Vigia' })).toEqual([false, 'cpf', 'cbo'])
  // A CNPJ with letters is accepted, one with only twelve digits is not, and a null company counts
  // as not ready.
  const pronta = (cnpj: string) => pendenciasDoEmpregador(empresaPronta({}, { cnpj })).pronta
  expect([pronta('12.ABC.345/01DE-35'), pronta('11.222.333/0001'), pendenciasDoEmpregador(null).pronta]).toEqual([
    true,
    false,
    false,
  ])
})

// Each row gives a day and the expected company, matricula, first day there and last day there.
// The last day is undefined for the current company, as the person has not left it.
test.each([
  // De A a B por transferência; saiu de B, e foi readmitido em C; de C a D, outra vez por transferência.
  ['2025-03-10', ['a', '1', '2025-01-10', '2025-05-31']],
  ['2025-08-10', ['b', '2', '2025-06-01', '2026-01-20']],
  ['2026-04-10', ['c', '3', '2026-03-01', '2026-05-31']],
  ['2026-07-10', ['d', '4', '2026-06-01', undefined]],
])('readmitido noutra empresa, e transferido depois: o vínculo de %s', (dia, esperado) => {
  // A passage with a matricula ended in a transfer; one without it ended in a dismissal, and then
  // transferenciaId stays empty.
  const passagem = (empresaId: string, ultimoDia: string, matricula?: string) => ({
    transferenciaId: matricula ? `de-${empresaId}` : '',
    empresaId,
    ate: ultimoDia.slice(0, 7),
    ultimoDia,
    ...(matricula && { matricula }),
  })
  // The passage through b has no matricula, so its number 2 has to come from the earlier contract,
  // which ends on the same day, 2026-01-20.
  const ficha = fichaPronta(
    {
      empresaId: 'd',
      admissao: '2026-03-01',
      matricula: '4',
      transferenciaId: 'de-c',
      contratosAnteriores: [{ admissao: '2025-01-10', desligamentoEm: '2026-01-20', matricula: '2' }],
      empresasAnteriores: [
        passagem('a', '2025-05-31', '1'),
        passagem('b', '2026-01-20'),
        passagem('c', '2026-05-31', '3'),
      ],
    },
    { transferencia: { ...VEIO, matriculaAnterior: '3' } },
  )
  // For 2025-08-10 the stay in a is over since 2025-05-31, so the person is in b, having arrived
  // the day after, 2025-06-01, and not on the contract's admission day.
  const vinculo = fichaNoVinculoDe(ficha, dia)
  expect([vinculo.empresaId, matriculaNoEsocial(vinculo), diaDaChegada(vinculo), vinculo.desligamentoEm]).toEqual(
    esperado,
  )
})
