import { AMBIENTE_DE_TESTE, abrirServidorDosTestes } from '@nuvem/servidor/paraTestes'
import { expect, test, vi } from 'vitest'
import { baseDosAdicionais } from '@/convencoes/regua/adicionais'
import { somarDias, somarMeses } from '@/data/calendario/dias'
import { hoje } from '@/data/calendario/fuso'
import { calcularPessoaDaPrevia } from '@/folha/calculo/pessoaDaPrevia'
import { lerMesDaFolha } from '@/folha/calculo/servidor/mesDaFolha'
import { batidasDoTexto } from '@/ponto/frequencia/paraTestes'
import type { Ferias } from '../../tipos'

// A hora de cada noite tem o valor do seu tempo: a de depois de 16/12/2026 vale mais.
vi.useFakeTimers({ toFake: ['Date'], shouldAdvanceTime: true, now: new Date('2026-12-15T12:00:00-03:00') })
const { banco, gatilhos, rotinas } = await abrirServidorDosTestes()
const RAIZ = `orgs/${AMBIENTE_DE_TESTE}`
const gravar = (caminho: string, dados: object) => banco.gravar(`${RAIZ}/${caminho}`, dados)

test('a noite que o telefone só entregou depois de pagas as férias sai na folha do mês delas, uma vez', async () => {
  const inicio = `${hoje().slice(0, 7)}-01`
  const aquisitivoDe = `${somarMeses(inicio, -12).slice(0, 7)}-01`
  const ficha = { nome: 'Ana', status: 'Ativo', empresaId: 'e1', admissao: aquisitivoDe, salarioCentavos: 2200_00 }
  const jornada = { tipoJornada: '12x36', horaEntrada: '19:00', horaSaida: '07:00', intervaloMin: 0 }
  const valores = {
    remuneracaoBaseCentavos: 2200_00,
    mediaVariaveisCentavos: 0,
    minutosDaMedia: 0,
    regrasDaMedia: baseDosAdicionais({}),
    porCompetencia: [],
    descontos: [],
  }
  const aquisitivo = { aquisitivoDe, aquisitivoAte: somarDias(inicio, -1) }
  const pagas = { funcionarioId: 'ana', status: 'Paga', pagoEm: inicio, diasGozados: 28, diasAbono: 0, ...aquisitivo }
  await gravar('empresas/e1', { nome: 'Alfa' })
  await gravar('funcionarios/ana', ficha)
  await gravar('escalas/ana', { funcionarioId: 'ana', status: 'Ativo', postoId: 'p', ...jornada })
  await gravar('ferias/f', { ...pagas, inicio, fim: somarDias(inicio, 27), valores })

  const rever = async () => {
    await gatilhos.esperar()
    await rotinas.rodar('horasDepoisDasFerias', AMBIENTE_DE_TESTE)
    const pedido = { competencia: inicio.slice(0, 7), empresaId: 'e1', hoje: hoje() }
    const contexto = await lerMesDaFolha(banco, AMBIENTE_DE_TESTE, pedido)
    const depois = (await banco.ler<Ferias>(`${RAIZ}/ferias/f`))?.valores?.mediaDepoisCentavos ?? null
    return [depois, calcularPessoaDaPrevia(contexto, contexto.funcionarios[0]!).r.diferencaDeFerias]
  }
  expect(await rever()).toEqual([null, 0])

  // Dez noites, cada uma com 8 horas de R$ 10,00 a 20%: R$ 160,00 no ano, R$ 13,33 por mês.
  for (let noite = 0; noite < 10; noite++) {
    const dia = somarDias(aquisitivoDe, 40 + noite * 2)
    for (const { id, ...batida } of batidasDoTexto('E19:00 +S07:00', dia)) await gravar(`pontos/${dia}${id}`, batida)
  }
  expect(await rever()).toEqual([13_33, 16_59])
  expect(await rever()).toEqual([13_33, 16_59])

  // Contam-se com as regras de quando se pagou: a noite que depois passou a começar mais cedo não é hora que chegou tarde.
  await gravar('config/dp', { noturno: { inicioMin: 20 * 60, fimMin: 5 * 60, percentual: 50 } })
  expect(await rever()).toEqual([13_33, 16_59])

  // A folga que cobriu no último mês só se lança à mão quando se fecha a folha dele: onze horas, R$ 165,00.
  const folga = { natureza: 'horaExtraMes', quantidadeMinutos: 660, situacao: 'ativo', empresaId: 'e1' }
  await gravar('lancamentos_previa/l', {
    ...folga,
    funcionarioId: 'ana',
    competencia: somarDias(inicio, -1).slice(0, 7),
  })
  expect(await rever()).toEqual([27_08, 33_69])

  // Tiradas de um aquisitivo que ainda corre, o que se trabalha depois de pagas não entra na média.
  const emCurso = { aquisitivoDe: inicio, aquisitivoAte: somarDias(somarMeses(inicio, 12), -1) }
  await gravar('ferias/f', { ...pagas, ...emCurso, inicio, fim: somarDias(inicio, 9), valores })
  for (const { id, ...batida } of batidasDoTexto('E19:00 +S07:00', somarDias(inicio, 12)))
    await gravar(`pontos/depois${id}`, batida)
  expect(await rever()).toEqual([null, 0])

  // Pagas noutro sistema, com as horas que lá estavam: importar as batidas de antes não as paga outra vez.
  await gravar('ferias/f', { ...pagas, inicio, fim: somarDias(inicio, 27), valores })
  await gravar('funcionarios/ana', { ...ficha, pontoDesde: somarDias(inicio, 9) })
  expect(await rever()).toEqual([null, 0])
})
