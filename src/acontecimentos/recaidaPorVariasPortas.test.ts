/*
 * Enters the same two sick leaves for six people through different doors and checks that pay and
 * government events come out equal. Each person goes through the whole path in turn: both leaves,
 * the question whether it is the same illness, the answer, and the passage to the INSS. The folha
 * is calculated once, after the last person, and then compared person by person.
 */
import { expect, test } from 'vitest'
import {
  afastamentosParaOInss,
  afastamentosPorResponder,
  lancamentoDaPassagem,
} from '@/afastamentos/afastamentosParaOInss'
import { gravarDias } from '@/afastamentos/ausencias/gravarLancamento'
import { diasDoLancamento, LANCAMENTO_EM_BRANCO } from '@/afastamentos/ausencias/lancamento'
import type { DetalheDaOcorrencia, Ocorrencia } from '@/afastamentos/tipos'
import type { Dia } from '@/data/calendario/dias'
import { juntarAusenciaEDetalhe, mudarDiasDeAusencia } from '@/data/gravacao/ausencias'
import { datasDoPeriodo } from '@/escalas/jornada/ausenciasPorDia'
import type { EscalaZerada } from '@/escalas/tipos'
import { lancarEscalaZerada } from '@/escalas/zerar/lancarEscalaZerada'
import { fichaPronta } from '@/esocial/admissao/paraTestes'
import { afastamentosDaPessoa } from '@/esocial/afastamentos/afastamentosDaPessoa'
import { abrirCasa } from './paraTestes'

/*
 * Dez dias de cama em outubro e vinte e cinco em novembro, da mesma doença. Uns lançam o atestado, dia a dia ou de uma vez; outros só
 * zeram a escala, e o papel pode chegar mais tarde. A pessoa recebe o mesmo, e o governo ouve o mesmo.
 */

const { em, gravar, ler, folha, servidor } = await abrirCasa('2026-10-01', 'RH')

const registrosDe = async (pessoa: string) => {
  // The six people share one house, so what is read has to be narrowed to the one at hand.
  const dela = <R extends { funcionarioId: string }>(todos: R[]) =>
    todos.filter(({ funcionarioId }) => funcionarioId === pessoa)
  const [fatos, detalhes] = [
    await ler<Ocorrencia>('ocorrencias'),
    await ler<DetalheDaOcorrencia>('ocorrencias_detalhe'),
  ]
  return {
    ausencias: dela(juntarAusenciaEDetalhe(fatos, detalhes)),
    periodos: dela(await ler<EscalaZerada>('escalas_zeradas')),
  }
}

type Porta = (pessoa: string, de: Dia, ate: Dia) => Promise<unknown>
/**
 * One call makes one group, named after the person and the first day: ana's second certificate is
 * the group ana-2026-11-02.
 */
const atestado: Porta = (funcionarioId, de, ate) =>
  gravarDias(
    diasDoLancamento(
      { ...LANCAMENTO_EM_BRANCO, motivo: 'atestado', de, ate },
      { funcionarioId, grupoId: `${funcionarioId}-${de}` },
    ),
  )
const diaADia: Porta = async (pessoa, de, ate) => {
  // Each day goes in as its own certificate, so bia's 25 days in November get 25 groups and must
  // still raise a single question.
  for (const dia of datasDoPeriodo(de, ate)) await atestado(pessoa, dia, dia)
}
const escalaZerada: Porta = (pessoa, inicio, fim) =>
  lancarEscalaZerada(
    { acao: 'zerar', loteId: inicio, funcionarioIds: [pessoa], pedido: { inicio, fim, motivo: 'inss-doenca' } },
    async () => true,
  )

const PORTAS: Record<string, [outubro: Porta, novembro: Porta, depoisDeRespondido?: Porta]> = {
  ana: [atestado, atestado],
  bia: [diaADia, diaADia],
  cida: [atestado, escalaZerada],
  duda: [escalaZerada, escalaZerada],
  elsa: [escalaZerada, atestado],
  flor: [atestado, escalaZerada, atestado],
}

test('a recaída custa o mesmo, e diz-se o mesmo ao governo, por onde quer que se lance', async () => {
  await gravar('empresas/e1', { nome: 'Alfa', cnpj: '11222333000181' })
  em('2026-11-28')
  for (const [pessoa, [outubro, novembro, depoisDeRespondido]] of Object.entries(PORTAS)) {
    const ficha = { nome: pessoa, status: 'Ativo', empresaId: 'e1', cargo: 'Porteiro', salarioCentavos: 3000_00 }
    await gravar(`funcionarios/${pessoa}`, { ...ficha, admissao: '2025-07-01', pontoDesde: '2026-12-01' })
    await outubro(pessoa, '2026-10-05', '2026-10-14')
    await novembro(pessoa, '2026-11-02', '2026-11-26')
    await servidor.gatilhos.esperar()
    const lidos = await registrosDe(pessoa)
    const perguntas = afastamentosPorResponder(lidos)
    // Ten days in October plus 2 to 6 November make the fifteen the employer pays, so for the same
    // illness the INSS would start on 2026-11-07.
    expect([pessoa, perguntas.length, perguntas[0]?.seriaDoInss]).toEqual([pessoa, 1, '2026-11-07'])
    // A question with periodoId is answered on the zeroed period. Without it the question is about
    // certificates, and the answer goes to the absence days whose grupoId equals chave.
    for (const { periodoId, chave } of perguntas)
      if (periodoId)
        await lancarEscalaZerada({ acao: 'responderDoenca', periodoId, mesmaDoenca: true }, async () => true)
      else
        await mudarDiasDeAusencia(
          lidos.ausencias.filter(({ grupoId }) => grupoId === chave),
          { mesmaDoenca: true },
        )
    // Only flor has a third door: her certificate covers days that were already zeroed and
    // answered for, and must change neither pay nor events.
    await depoisDeRespondido?.(pessoa, '2026-11-02', '2026-11-26')
    // Read again, because the answer and the late certificate came after lidos was taken.
    for (const passagem of afastamentosParaOInss(await registrosDe(pessoa)))
      await lancarEscalaZerada(lancamentoDaPassagem(passagem, '2026-11-27', pessoa)[0], async () => true)
  }
  await servidor.gatilhos.esperar()
  const pagos = new Map((await folha('2026-11', 'e1')).pessoas.map(({ func, r }) => [func.id, r.salarioBase]))
  for (const pessoa of Object.keys(PORTAS)) {
    const { ausencias: daPessoa, periodos: inss } = await registrosDe(pessoa)
    const noGoverno = afastamentosDaPessoa({ daPessoa, inss, empresaId: 'e1', ficha: fichaPronta() })
    // R$ 3.000,00 is 100,00 a day over thirty days. The INSS has 7 to 26 November, twenty days,
    // which leaves ten to the employer: 1.000,00. The government still gets both leaves with their
    // full dates, the second marked as the same cause. The name goes into both arrays so that a
    // failure shows whose it is.
    expect([
      pessoa,
      pagos.get(pessoa),
      noGoverno.map(({ entrada: { inicio, fim } }) => ({ ...inicio, ...fim })),
    ]).toEqual([
      pessoa,
      1000_00,
      [
        { dtIniAfast: '2026-10-05', codMotAfast: '03', dtTermAfast: '2026-10-14' },
        { dtIniAfast: '2026-11-02', codMotAfast: '03', infoMesmoMtv: 'S', dtTermAfast: '2026-11-26' },
      ],
    ])
  }
})
