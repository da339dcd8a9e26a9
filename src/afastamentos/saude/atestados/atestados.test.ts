import { AMBIENTE_DE_TESTE } from '@nuvem/servidor/paraTestes'
import { expect, test } from 'vitest'
import { acidentesDeTrabalho } from '@/afastamentos/ausencias/acidentesDeTrabalho'
import { gravarDias } from '@/afastamentos/ausencias/gravarLancamento'
import { gravarSaudeDaAusencia } from '@/afastamentos/ausencias/saudeDaAusencia'
import type { Funcionario } from '@/cadastro/tipos'
import { hoje } from '@/data/calendario/fuso'
import { mapaPorId } from '@/data/empresa/mapaPorId'
import { idDoTurno } from '@/escalas/agenda/turno'
import type { Ausencia } from '@/escalas/jornada/ausenciasPorDia'
import type { Lotacao, Posto } from '@/escalas/tipos'
import { removerAjusteDoDia } from '@/ponto/corrigir/gravarAjusteDoDia'
import { entrarNoAmbienteDeTeste } from '@/sessao/paraTestes'
import {
  type AtestadoAberto,
  aceitarAtestado,
  cancelarAtestado,
  correcaoDe,
  corrigirAtestado,
  recusarAtestado,
} from './acoesDoAtestado'
import { agruparAtestados, faltaQueContinua, pendenciasDoAtestado, prazoDeEntregaDoAtestado } from './grupoDeAtestado'
import { montarReciboDeEntrega } from './reciboDeEntrega'
import { vagasDoPostoNoAtestado } from './vagasDoPosto'

const dia = (data: string, mais: Partial<Ausencia> = {}): Ausencia => ({
  id: `d${data}`,
  data: `2026-03-${data}`,
  funcionarioId: 'ana',
  postoId: 'p',
  grupoId: 'g',
  status: 'Atestado',
  motivo: 'atestado',
  ...mais,
})
const atestadoDe = (...dias: Ausencia[]) => agruparAtestados(dias)[0]!

test('os dias de um lançamento são um atestado; vale o que o primeiro diz', () => {
  const dias = [
    dia('04', { observacao: 'depois', anexos: ['a', 'b'] }),
    dia('03', { observacao: 'antes', comprovanteUrl: 'a' }),
    dia('02', { observacao: '' }),
    dia('32'),
    dia('10', { grupoId: undefined, dataFim: '2026-03-12' }),
  ]
  expect(agruparAtestados(dias)).toMatchObject([
    { grupoId: 'solo-d10', ate: '2026-03-12', dias: 1, situacao: 'aceito', origem: 'dp' },
    { grupoId: 'g', de: '2026-03-02', ate: '2026-03-04', dias: 3, observacao: 'antes', anexos: ['a', 'b'] },
  ])
})

test.each<[string, Partial<Ausencia>, Partial<Ausencia>, boolean]>([
  ['que alguém já tinha lançado continua a descontar', {}, {}, true],
  ['que ninguém aprovou não desconta', {}, { aprovacao: 'pendente' }, false],
  ['é a certa, se o atestado se recusou', { aprovacao: 'recusada' }, {}, false],
  ['não é das horas da consulta', { horaInicio: '08:00', horaFim: '10:00' }, {}, false],
])('num dia do atestado, a falta %s', (_, doAtestado, daFalta, avisa) => {
  const falta = dia('03', { id: 'f', grupoId: 'f', status: 'Falta', motivo: 'falta', ...daFalta })
  const dias = [dia('02', doAtestado), dia('03', doAtestado)]
  expect(faltaQueContinua(atestadoDe(...dias), [...dias, falta])).toEqual(
    avisa ? expect.stringContaining('em 03/03/2026. Ela continua descontando') : null,
  )
})

test.each([
  ['2026-03-04T23:59:59.999-03:00', { estado: 'no-prazo' }],
  ['2026-03-05T01:00:00-03:00', { estado: 'fora-do-prazo', horasDepois: 1 }],
  ['ontem', { estado: 'sem-data' }],
])('emitido em 02/03 e entregue em %s', (entregueEm, prazo) =>
  expect(prazoDeEntregaDoAtestado({ emitidoEm: '2026-03-02', de: '2026-03-01', entregueEm }, 48)).toEqual({
    limite: '2026-03-04',
    ...prazo,
  }),
)

test.each<[Partial<Ausencia>, string[]]>([
  [
    { situacao: 'recebido', motivo: 'acidente-trabalho' },
    ['a-conferir', 'sem-comprovante', 'fora-do-prazo', 'acidente-sem-cat'],
  ],
  [{ situacao: 'recusado', comprovanteUrl: 'a' }, []],
  [{ origem: 'agenda', aprovacao: 'pendente', comprovanteUrl: 'a' }, ['a-conferir', 'fora-do-prazo']],
  [{ origem: 'agenda', aprovacao: 'recusada', comprovanteUrl: 'a' }, []],
])('pendências de %j', (mais, chaves) => {
  const ausencias = [dia('02', { entregueEm: '2026-03-09T12:00:00Z', ...mais })]
  const acidentes = acidentesDeTrabalho({ ausencias, zerados: [] })
  expect(pendenciasDoAtestado(atestadoDe(...ausencias), 48, acidentes).map(({ chave }) => chave)).toEqual(chaves)
})

test('o recibo sai em duas vias, sem a observação e sem HTML de fora', () => {
  const html = montarReciboDeEntrega({
    atestado: atestadoDe(dia('02', { observacao: 'lombalgia' }), dia('03')),
    pessoa: { nome: 'Ana <i>', cargo: '<u>' },
    empresa: undefined,
    quemImprime: 'Rita',
    doAmbiente: { empresa: 'Casa' },
  })
  expect(html).toMatch(/02\/03\/2026 a 03\/03\/2026.*1ª via.*Rita.*2ª via/s)
  expect(html).not.toMatch(/lombalgia|<i>|<u>/)
})

test('para a vaga só se sugere quem está mesmo de folga, na mesma função', () => {
  const equipe = ['ana', 'de-folga', 'porteiro', 'ausente', 'no-inss', 'saiu']
  const ficha = (id: string) => ({
    id,
    nome: id,
    cargo: id === 'porteiro' ? 'Porteiro' : 'Vigia',
    desligamentoEm: id === 'saiu' ? '2026-03-01' : '',
  })
  const lotacao = (id: string) => ({
    id,
    funcionarioId: id,
    postoId: 'p',
    tipoJornada: '12x36',
    diaBase: id === 'ana' ? '2026-03-02' : '2026-03-03',
    escalaZerada: id === 'no-inss' ? [{ inicio: '2026-02-01', fim: '2026-04-01' }] : [],
  })
  const dias = [dia('02'), dia('03'), dia('04')]
  const entrada = {
    atestado: atestadoDe(...dias),
    hoje: '2026-03-03',
    ferias: [],
    config: null,
    contratos: [],
    posto: { id: 'p', previstos: [{ funcao: 'Vigia', quantidade: 1 }] } as Posto,
    lotacoes: equipe.map(lotacao) as Lotacao[],
    pessoas: mapaPorId(equipe.map(ficha) as Funcionario[]),
    ausencias: [...dias, dia('04', { funcionarioId: 'ausente', grupoId: 'outro' })],
  }
  expect(vagasDoPostoNoAtestado(entrada)).toEqual([{ dia: '2026-03-04', vagos: 1, podemCobrir: ['de-folga'] }])
  const semPrevistos = { ...entrada, posto: { id: 'p', clienteId: 'c' } as Posto }
  const doCliente = { id: 'k', clienteId: 'c', status: 'Ativo', funcoes: entrada.posto.previstos } as const
  const vagas = [[], [doCliente]].map(contratos => vagasDoPostoNoAtestado({ ...semPrevistos, contratos }).length)
  // O cliente que tem contrato pede a gente que ele diz, ainda que ninguém a tenha posto no posto.
  expect(vagas).toEqual([1, 0])
  const noFeriado = {
    ...entrada,
    config: { feriadosExtras: ['2026-03-04'] },
    lotacoes: entrada.lotacoes.map(l => (l.id === 'de-folga' ? { ...l, tipoJornada: '5x2' } : l)),
  }
  expect(vagasDoPostoNoAtestado(noFeriado)).toMatchObject([{ podemCobrir: ['de-folga'] }])
  const deHoras = atestadoDe(dia('04', { horaInicio: '08:00', horaFim: '10:00' }))
  expect(vagasDoPostoNoAtestado({ ...entrada, atestado: deHoras })).toEqual([])
})

test('cancelado o que se lançou na Agenda, a pessoa volta à escala, e diz-se quem continua no lugar dela', async () => {
  const { servidor } = await entrarNoAmbienteDeTeste('RH')
  const raiz = `orgs/${AMBIENTE_DE_TESTE}`
  const lugar = { postoId: 'p', data: hoje() }
  const falta = { ...dia('02'), ...lugar }
  const [daAna, doRui] = ['ana', 'rui'].map(quem => `${raiz}/turnos/${idDoTurno('p', hoje(), quem)}`)
  await servidor.banco.gravar(`${raiz}/ocorrencias/${falta.id}`, falta)
  await servidor.banco.gravar(daAna!, { ...lugar, funcionarioId: 'ana', estado: 'recusado', faltaId: falta.id })
  const cobre = { funcionarioId: 'ana', nome: 'Ana' }
  const cobertura = { ...lugar, funcionarioId: 'rui', funcionarioNome: 'Rui', origem: 'avulso', estado: 'publicado' }
  await servidor.banco.gravar(doRui!, { ...cobertura, cobre })

  const aberto = { atestado: atestadoDe(falta), dias: [falta], quemPaga: 'e', leSaude: true, saude: undefined }
  expect(await cancelarAtestado(aberto, 'Pessoa errada')).toContain('Rui continua na escala no lugar desta pessoa')
  await servidor.gatilhos.esperar()
  expect(await servidor.banco.ler(daAna!)).toMatchObject({ estado: 'publicado', faltaId: null })
})

test('aceito o atestado, sai a falta que alguém lançou à mão num dia dele; a de fora fica, e a de horas também', async () => {
  const { servidor } = await entrarNoAmbienteDeTeste('RH')
  const lancar = (data: string, status = 'falta') =>
    servidor.banco.gravar(`orgs/${AMBIENTE_DE_TESTE}/frequencia_ajustes/ana_${data}`, {
      ...{ funcionarioId: 'ana', data, status },
    })
  const ajustes = async () =>
    (await servidor.banco.buscar<{ data: string }>(`orgs/${AMBIENTE_DE_TESTE}/frequencia_ajustes`, {})).map(a => a.data)
  await Promise.all([lancar('2026-03-02'), lancar('2026-03-03', 'presente'), lancar('2026-03-04')])
  const rita = { uid: servidor.uids.RH, nome: 'Rita' }
  const aceitar = async (...dias: Ausencia[]) => {
    await gravarDias(dias)
    return aceitarAtestado(
      { atestado: atestadoDe(...dias), dias, quemPaga: 'e', leSaude: true, saude: undefined },
      rita,
    )
  }
  const deHoras = { grupoId: 'h', horaInicio: '08:00', horaFim: '10:00' }
  expect(await aceitar(dia('02', { id: 'h', ...deHoras }))).toBe('Atestado aceito.')
  expect(await aceitar(dia('02'), dia('03'))).toBe('Atestado aceito. A falta de 02/03/2026, lançada à mão, saiu.')
  expect(await ajustes()).toEqual(['2026-03-03', '2026-03-04'])

  const dias = [dia('02'), dia('03')]
  const aberto = { atestado: atestadoDe(...dias), dias, quemPaga: 'e', leSaude: true, saude: undefined }
  const depoisDe = async (acao: Promise<string | null>) => {
    await acao
    await servidor.gatilhos.esperar()
    return ajustes()
  }
  const todas = ['2026-03-02', '2026-03-03', '2026-03-04']
  expect(await depoisDe(recusarAtestado(aberto, rita, 'Rasurado'))).toEqual(todas)
  const recusados = dias.map(um => ({ ...um, aprovacao: 'recusada' as const }))
  expect(await depoisDe(aceitarAtestado({ ...aberto, dias: recusados }, rita))).toEqual(todas.slice(1))
  // Com outro que também abona o dia, a falta espera que caiam os dois.
  const outro = [dia('02', { id: 'outro', grupoId: 'outro' })]
  await gravarDias(outro)
  expect(await depoisDe(cancelarAtestado(aberto, 'Lançado de novo'))).toEqual(todas.slice(1))
  const abertoOutro = { ...aberto, atestado: atestadoDe(...outro), dias: outro }
  expect(await depoisDe(cancelarAtestado(abertoOutro, 'Pessoa errada'))).toEqual(todas)

  // Recusado, a falta voltou, e o DP tirou-a: excluir o papel depois não a traz outra vez.
  const novo = [dia('02', { id: 'novo', grupoId: 'novo' })]
  const abertoNovo = { ...aberto, atestado: atestadoDe(...novo), dias: novo }
  await gravarDias(novo)
  expect(await depoisDe(aceitarAtestado(abertoNovo, rita))).toEqual(todas.slice(1))
  expect(await depoisDe(recusarAtestado(abertoNovo, rita, 'Rasurado'))).toEqual(todas)
  await removerAjusteDoDia('ana', '2026-03-02')
  expect(await depoisDe(cancelarAtestado(abertoNovo, 'Pessoa errada'))).toEqual(todas.slice(1))
})

test('corrigir, recusar, aceitar e cancelar alcançam todos os dias', async () => {
  const { servidor } = await entrarNoAmbienteDeTeste('RH')
  const ler = (colecao: string) => servidor.banco.buscar(`orgs/${AMBIENTE_DE_TESTE}/${colecao}`, {})
  const dias = [dia('02'), dia('03')]
  const saude = { grupoId: 'g', funcionarioId: 'ana', cid: 'J11', local: { id: null, nome: 'UPA' } }
  await Promise.all([gravarDias(dias), gravarSaudeDaAusencia(saude)])
  const aberto: AtestadoAberto = { atestado: atestadoDe(...dias), dias, quemPaga: 'e', leSaude: true, saude }
  const correcao = {
    ...correcaoDe(aberto),
    cid: 'm545',
    diaDaEntrega: '2026-03-03',
    horaDaEntrega: '22:30',
    mesmaDoenca: 'false',
  }
  const nosDois = (campos: object) => [campos, campos]

  await expect(corrigirAtestado(aberto, { ...correcao, cid: 'gripe' })).rejects.toThrow('O CID é')
  await expect(corrigirAtestado({ ...aberto, dias: null }, correcao)).rejects.toThrow('Ainda carregando')
  await corrigirAtestado({ ...aberto, leSaude: false }, correcao)
  expect(await ler('ocorrencias_saude')).toMatchObject([{ cid: 'J11' }])
  await corrigirAtestado(aberto, correcao)
  expect(await ler('ocorrencias_saude')).toMatchObject([{ ...saude, cid: 'M54.5' }])
  expect(await ler('ocorrencias')).toMatchObject(nosDois({ entregueEm: '2026-03-04T01:30:00.000Z' }))
  expect(await ler('ocorrencias_detalhe')).toMatchObject(nosDois({ mesmaDoenca: false, motivo: 'atestado' }))

  // Quem tinha a janela aberta desde antes só muda o que digitou.
  await corrigirAtestado(aberto, { ...correcaoDe(aberto), observacao: 'Veio por e-mail' }, correcaoDe(aberto))
  expect(await ler('ocorrencias_saude')).toMatchObject([{ cid: 'M54.5' }])
  expect(await ler('ocorrencias_detalhe')).toMatchObject(nosDois({ mesmaDoenca: false, observacao: 'Veio por e-mail' }))

  const rita = { uid: servidor.uids.RH, nome: 'Rita' }
  await recusarAtestado(aberto, rita, 'Rasurado')
  expect(await ler('ocorrencias')).toMatchObject(nosDois({ situacao: 'recusado', aprovacao: 'recusada' }))
  await aceitarAtestado({ ...aberto, dias: dias.map(um => ({ ...um, aprovacao: 'recusada' })) }, rita)
  expect(await ler('ocorrencias')).toMatchObject(nosDois({ situacao: 'aceito', aprovacao: 'aprovada' }))

  await expect(cancelarAtestado(aberto, ' erro ')).rejects.toThrow('Escreva por que')
  await cancelarAtestado(aberto, 'Pessoa errada')
  expect([await ler('ocorrencias'), await ler('ocorrencias_detalhe')]).toEqual([[], []])
  expect(await ler('ocorrencias_saude')).toEqual([{ id: 'g', grupoId: 'g', funcionarioId: 'ana' }])
  await expect.poll(async () => JSON.stringify(await ler('logs'))).toContain('Pessoa errada')
  expect(JSON.stringify(await ler('logs'))).not.toMatch(/\b(J11|M54)\b/)
})
