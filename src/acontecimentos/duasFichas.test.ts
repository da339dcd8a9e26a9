import { noServidor } from '@nuvem/cliente/funcoes'
import { abrirPagina } from '@nuvem/cliente/paraTestes'
import { lerComLinhas } from '@nuvem/servidor/linhas'
import { AMBIENTE_DE_TESTE } from '@nuvem/servidor/paraTestes'
import { expect, onTestFinished, test } from 'vitest'
import { congelarAcerto } from '@/afastamentos/rescisao/servidor/paraTestes'
import { empresaDeEnsaio } from '@/beneficios/contaCorrente/servidor/paraTestes'
import { fichaParaManter } from '@/cadastro/importacao/faxinaCadastro'
import { deveFicar } from '@/cadastro/saida/comparar'
import type { Funcionario } from '@/cadastro/tipos'
import { type Dia, diaDaSemana, diasDoMes, type Mes } from '@/data/calendario/dias'
import { leitorDeUmaVez } from '@/data/servidor/leitorDoAmbiente'
import { idDoTurno } from '@/escalas/agenda/turno'
import type { Extra } from '@/escalas/tipos'
import { CARGOS_COM_CBO, fichaPronta } from '@/esocial/admissao/paraTestes'
import { empresaPronta } from '@/esocial/empregador/paraTestes'
import type { EventoPorGerar } from '@/esocial/porGerar'
import type { EventoEsocial } from '@/esocial/tipos'
import { FOLHA_COM_LINHAS, VERSAO_COM_LINHAS } from '@/folha/folhaFechada'
import { lerDevidos } from '@/folha/pagamentos/lerDevidos'
import { abrirCasa } from './paraTestes'

/*
 * A Ana tem duas fichas: a da planilha, que bate o ponto, e a que se fez quando ela se inscreveu. Só depois de três folhas se vê que é
 * uma pessoa.
 */

const PAGAS: readonly [Mes, string][] = [
  ['2026-09', '2026-10-05'],
  ['2026-10', '2026-11-05'],
  ['2026-11', '2026-12-04'],
]
const { em, gravar, ler, banco, raiz, folha, fecharFolha, baterPonto, servidor } = await abrirCasa('2026-08-31', 'RH')

const PORTEIRA = {
  status: 'Ativo',
  cargo: 'Porteiro',
  salarioCentavos: 3000_00,
  vinculo: 'CLT',
  admissao: '2026-08-03',
}
const juntar = (manterId: string, sairId: string) =>
  noServidor<typeof import('@/cadastro/servidor/fichaDeColaborador.funcao')>('fichaDeColaborador')({
    ...{ orgId: AMBIENTE_DE_TESTE, acao: 'juntar' as const, manterId, sairId },
  })
const mudarFolha = noServidor<typeof import('@/folha/fechamento/servidor/mudarFechamento.funcao')>('mudarFechamento')

test.each([
  ['a da planilha', 'a', 'z'],
  ['a outra', 'z', 'a'],
])('fica %s: o que ela recebeu pelas duas não se paga outra vez, e diz-se quanto foi a mais', async (_, fica, sai) => {
  const [empresaId, posto] = [`e${fica}`, `p${fica}`]
  await gravar(`empresas/${empresaId}`, { nome: 'Alfa', cnpj: '11222333000181' })
  await gravar(`postos/${posto}`, { nome: 'Portaria', clienteId: 'c' })
  const jornada = { tipoJornada: '5x2', horaEntrada: '08:00', horaSaida: '17:00', intervaloMin: 60 }
  for (const id of ['a', 'z'].map(qual => `${qual}-${fica}`)) {
    await gravar(`funcionarios/${id}`, { nome: 'Ana Lima', empresaId, pontoDesde: PORTEIRA.admissao, ...PORTEIRA })
    await gravar(`escalas/da-${id}`, { funcionarioId: id, postoId: posto, status: 'Ativo', ...jornada })
  }
  for (const [mes, pagamentoEm] of PAGAS) {
    await baterPonto(
      `a-${fica}`,
      diasDoMes(mes).filter(dia => ![0, 6].includes(diaDaSemana(dia))),
    )
    em(pagamentoEm)
    await fecharFolha(mes, empresaId, pagamentoEm)
  }

  em('2026-12-10')
  const novembro = () => lerComLinhas(banco, AMBIENTE_DE_TESTE, FOLHA_COM_LINHAS, `2026-11__${empresaId}`)
  const pagas = (await novembro())!.linhas
  const pagoA = (qual: string) => pagas.find(({ funcionarioId }) => funcionarioId === `${qual}-${fica}`)!.r.liquido
  const [daPlanilha, daOutra] = [pagoA('a'), pagoA('z')]
  expect(await juntar(`${fica}-${fica}`, `${sai}-${fica}`)).toMatchObject({
    bloqueios: [expect.stringContaining('fechada de 09/2026, 10/2026, 11/2026')],
  })
  for (const [mes] of PAGAS)
    await mudarFolha({ id: `${mes}__${empresaId}`, acao: 'reabrir', motivo: 'eram duas fichas da Ana' })
  expect(await juntar(`${fica}-${fica}`, `${sai}-${fica}`)).toMatchObject({ ok: true })
  await servidor.gatilhos.esperar()

  const fecharNovembro = (aceitas?: string[]) => fecharFolha('2026-11', empresaId, '2026-12-11', aceitas)
  const recusa = await fecharNovembro().catch(erro => erro)
  const aMais = recusa.details.ressalvas.find(({ chave }: { chave: string }) => chave.startsWith('duas-fichas'))
  expect(aMais.chave).toBe(`duas-fichas:1:${daOutra}`)
  await fecharNovembro([aMais.chave])
  const devidos = await lerDevidos(
    leitorDeUmaVez(banco, AMBIENTE_DE_TESTE),
    { de: '2026-12-01', ate: '2026-12-31' },
    `${fica}-${fica}`,
  )
  const salarios = devidos.filter(({ oQue, funcionarioId }) => oQue === 'salario' && funcionarioId)
  expect(salarios.map(devido => [devido.em, devido.centavos])).toEqual(
    // Duas, como o banco as levou, ou nenhuma linha do extrato teria o valor.
    [daPlanilha, daOutra].map(centavos => ['2026-12-04', centavos]),
  )
  // O que se pagou fica guardado como foi.
  const [versao] = (await ler('folhas_fechadas_versoes')).filter(({ id }) => id.startsWith(`2026-11__${empresaId}`))
  const guardada = await lerComLinhas(banco, AMBIENTE_DE_TESTE, VERSAO_COM_LINHAS, versao!.id)
  expect(guardada!.totalLiquidoCentavos).toBe(daPlanilha + daOutra)
  expect((await novembro())!.linhas.map(({ funcionarioId }) => funcionarioId)).toEqual([`${fica}-${fica}`])
  expect((await folha('2026-12', empresaId)).pessoas).toHaveLength(1)
})

test.each([
  ['pela mesma folha, fechada sem dizer o dia', '', 'h1', 'h1'],
  ['pelas de duas empresas, que já fecharam as duas', '2026-12-04', 'h2', 'h3'],
])('diz-se quanto ela recebeu a mais %s', async (_, dia, daQueFica, daQueSai) => {
  em('2026-11-01')
  const [fica, sai] = [`fica-${daQueFica}`, `sai-${daQueFica}`]
  for (const [id, empresaId] of Object.entries({
    [fica]: daQueFica,
    [sai]: daQueSai,
    [`colega-${daQueSai}`]: daQueSai,
  })) {
    await gravar(`empresas/${empresaId}`, { nome: empresaId, cnpj: '11222333000181' })
    await gravar(`funcionarios/${id}`, { nome: 'Ana Lima', empresaId, ...PORTEIRA })
  }
  em('2026-12-04')
  for (const empresaId of new Set([daQueFica, daQueSai])) await fecharFolha('2026-11', empresaId, dia)
  em('2026-12-10')
  const reabrir = () => mudarFolha({ id: `2026-11__${daQueSai}`, acao: 'reabrir', motivo: 'eram duas fichas da Ana' })
  if (daQueFica === daQueSai) await reabrir()
  expect(await juntar(fica, sai)).toMatchObject({ ok: true })
  if (daQueFica !== daQueSai) await reabrir()
  const { details } = await fecharFolha('2026-11', daQueSai, dia).catch(erro => erro)
  const chaves = details?.ressalvas.map(({ chave }: { chave: string }) => chave)
  expect(chaves).toContainEqual(expect.stringMatching(/^duas-fichas:1:2\d{5}$/))
})

test.each([
  ['a planilha dizia o vínculo', 'CLT - Prazo Indeterminado'],
  ['a planilha não dizia o vínculo', ''],
])(
  'quem também faz diárias aos sábados noutro posto recebe o mesmo que quem teve sempre uma ficha: %s',
  async (_, vinculo) => {
    em('2026-12-01')
    const e = `f${vinculo.length}`
    const SABADOS: readonly Dia[] = ['2026-12-05', '2026-12-12', '2026-12-19']
    await gravar(`empresas/${e}`, { nome: 'Alfa', cnpj: '11222333000181' })
    const emprego = {
      status: 'Ativo',
      empresaId: e,
      cargo: 'Porteiro',
      salarioCentavos: 3000_00,
      admissao: '2026-08-03',
    }
    const dia = { horaEntrada: '08:00', horaSaida: '17:00', intervaloMin: 60, status: 'Ativo' }
    const [ana, doLink, bia] = ['ana', 'link', 'bia'].map(quem => `${quem}-${e}`) as [string, string, string]
    await gravar(`funcionarios/${ana}`, { nome: 'Ana Lima', vinculo, ...emprego })
    await gravar(`funcionarios/${doLink}`, {
      nome: 'Ana Lima',
      vinculo: 'Freelancer',
      status: 'Ativo',
      cargo: 'Porteiro',
    })
    await gravar(`funcionarios/${bia}`, { nome: 'Bia Reis', vinculo: 'CLT - Prazo Indeterminado', ...emprego })
    for (const id of [ana, bia]) {
      await gravar(`escalas/da-${id}`, { funcionarioId: id, postoId: `p-${e}`, tipoJornada: '5x2', ...dia })
      await baterPonto(id, ['2026-12-01', '2026-12-02', '2026-12-03', '2026-12-04'])
    }
    for (const id of [doLink, bia]) {
      const postoId = `sabado-${id}`
      await gravar(`postos/${postoId}`, { nome: 'Feira', clienteId: 'c' })
      await gravar(`escalas/sabado-${id}`, { funcionarioId: id, postoId, tipoJornada: 'Freelancer', ...dia })
      for (const data of SABADOS)
        await gravar(`turnos/${idDoTurno(postoId, data, id)}`, {
          ...{ postoId, data, funcionarioId: id, horario: '08:00–17:00', estado: 'confirmado' },
        })
    }
    em('2026-12-10')
    expect(await juntar(doLink, ana)).toMatchObject({ bloqueios: [expect.stringContaining('só trabalha por diária')] })
    expect(await juntar(ana, doLink)).toMatchObject({ ok: true })
    await servidor.gatilhos.esperar()

    const extras = await ler<Extra>('extras')
    const { pessoas } = await folha('2026-12', e)
    const recebe = (quem: string) => [
      extras.flatMap(({ funcionarioId, data, status }) =>
        funcionarioId === quem && status !== 'cancelado' ? data : [],
      ),
      pessoas.find(({ func }) => func.id === quem)?.r.liquido,
    ]
    expect(recebe(ana)).toEqual(recebe(bia))
    expect(recebe(ana)).toEqual([SABADOS, expect.any(Number)])
  },
)

test('o vale comprado em dobro nos meses já apurados sai do pedido seguinte', async () => {
  em('2026-10-20')
  const [rh, financeiro] = await Promise.all([abrirPagina(servidor, 'RH'), abrirPagina(servidor, 'Financeiro')])
  onTestFinished(async () => void (await Promise.all([rh.fechar(), financeiro.fechar()])))
  const ensaio = await empresaDeEnsaio(banco, AMBIENTE_DE_TESTE, '2026-11', { rh, financeiro })
  const apurar = () =>
    noServidor<typeof import('@/beneficios/contaCorrente/servidor/beneficioApurar.funcao')>(
      'beneficioApurar',
      rh,
    )({
      ...{ competencia: '2026-11', empresaId: ensaio.empresaId, gravar: true },
    })
  for (const [id, cpf] of Object.entries({ ana: '52998224725', repetida: '11144477735' })) await ensaio.admitir(id, cpf)
  const { id: _, ...lotacao } = (await ler('escalas')).find(({ id }) => id === 'repetida')!
  await banco.apagar(`${raiz}/escalas/repetida`)
  await gravar('escalas/outra', lotacao)
  await ensaio.comprar('2026-11', 'VR')
  await ensaio.trabalhar('ana', {})
  em('2026-12-05')
  await apurar()
  const deJaneiro = await ensaio.congelar('2027-01', 'VR')
  expect(await ensaio.cargaDe('ana', deJaneiro)).toBe(600_00)

  expect(await juntar('ana', 'repetida')).toMatchObject({ ok: true })
  const { travas } = await ensaio.previa(deJaneiro)
  expect(travas.map(({ texto }) => texto).join()).toContain('Refaça a apuração de 11/2026')
  await apurar()
  await ensaio.agir('rh', deJaneiro, 'congelar')
  expect(await ensaio.cargaDe('ana', deJaneiro)).toBe(0)
})

test.each([
  ['com o que falta às duas por preencher', []],
  ['com as duas admissões por aprovar', CARGOS_COM_CBO],
])('o governo ouve falar de uma admissão só, %s', async (_, cargos) => {
  em('2026-09-10')
  const sala = `g${cargos.length}`
  const [fica, sai] = [`fica-${sala}`, `sai-${sala}`]
  await gravar('config/dp', { cargos })
  await gravar(`empresas/${sala}`, empresaPronta({}, { id: sala }))
  await gravar(`esocial_config/${sala}`, { ambiente: 'falso' })
  const daAna = (id: string, mais: object) =>
    gravar(`funcionarios/${id}`, { ...fichaPronta({ id, empresaId: sala, admissao: '2026-09-14' }), ...mais })
  await daAna(fica, { matricula: '1' })
  await daAna(sai, cargos.length ? { matricula: '2', cpf: '111.444.777-35' } : { matricula: '1', cpf: '' })
  expect(await juntar(fica, sai)).toMatchObject({ ok: true })
  await servidor.gatilhos.esperar()

  const todos = [...(await ler<EventoEsocial>('esocial_eventos')), ...(await ler<EventoPorGerar>('esocial_por_gerar'))]
  const porMandar = todos.filter(um => um.empresaId === sala && !('situacao' in um && um.situacao === 'cancelado'))
  expect(porMandar.map(({ codigo, referencia }) => [codigo, referencia?.matricula])).toEqual([['S-2200', '1']])
})

test('com a segunda ficha, de uma admissão mais nova e mais preenchida, não se perdem os sete anos da primeira', async () => {
  em('2026-12-14')
  await gravar('empresas/anos', { nome: 'Alfa', cnpj: '11222333000181' })
  const emprego = { nome: 'Ana Lima', status: 'Ativo', empresaId: 'anos', cargo: 'Porteiro', salarioCentavos: 3000_00 }
  const [plano, emAberto] = [
    { descricao: 'Plano de saúde', valorCentavos: 150_00 },
    { feriasEmAbertoDesde: '2025-03-04', diasDeFeriasEmAberto: 30 },
  ]
  await gravar('funcionarios/primeira', {
    ...emprego,
    ...emAberto,
    admissao: '2019-03-04',
    descontosRecorrentes: [plano],
  })
  await gravar('funcionarios/segunda', {
    ...emprego,
    admissao: '2026-10-01',
    cpf: '529.982.247-25',
    tel: '21',
    rg: '1',
  })
  const fichas = await ler<Funcionario>('funcionarios')
  const [primeira, segunda] = ['primeira', 'segunda'].map(qual => fichas.find(({ id }) => id === qual)!)
  expect(fichaParaManter([primeira!, segunda!])).toBe(segunda)
  const [fica, sai] = deveFicar(primeira!, segunda!) ? ['primeira', 'segunda'] : ['segunda', 'primeira']
  expect(await juntar(fica!, sai!)).toMatchObject({ ok: true })
  await servidor.gatilhos.esperar()

  const { liquidoCentavos } = await congelarAcerto(banco, fica!, { desligamento: '2026-12-15' })
  expect(liquidoCentavos).toBe(16_975_57)
})
