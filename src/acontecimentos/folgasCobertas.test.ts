/*
 * Seeds two doormen and three months of work once, at module load, then checks for each man that
 * the 13th salary, the holidays and the termination settlement reach the same monthly average of
 * overtime. The loop near the top lays down punches, hand-entered hours and closed payrolls month
 * by month, moving the clock forward as it goes. The parametrised test reads that shared state
 * through three separate calculations, one man with punches and a schedule behind his hours, the
 * other with the entries alone.
 */
import { noServidor } from '@nuvem/cliente/funcoes'
import { AMBIENTE_DE_TESTE } from '@nuvem/servidor/paraTestes'
import { expect, test } from 'vitest'
import { calcularPeriodoDeFerias } from '@/afastamentos/ferias/calcularPeriodoDeFerias'
import { congelarAcerto } from '@/afastamentos/rescisao/servidor/paraTestes'
import type { Ferias } from '@/afastamentos/tipos'
import { PARAMETROS_DO_DP_PADRAO } from '@/cadastro/parametros/padrao'
import type { Funcionario } from '@/cadastro/tipos'
import { fonteDaBase } from '@/data/base/fonte'
import { diasDoMes, proximaCompetencia } from '@/data/calendario/dias'
import type { Lotacao } from '@/escalas/tipos'
import { gravarLancamentos } from '@/folha/lancamentos/gravarLancamentos'
import type { LancamentoDaPrevia } from '@/folha/lancamentos/tipos'
import { lerRegistrosDoPonto } from '@/ponto/frequencia/servidor/lerRegistrosDoPonto'
import { abrirCasa } from './paraTestes'

/*
 * Dois porteiros de 12x36, a R$ 2.200,00, cobrem duas folgas por mês: as 22 horas lançam-se à mão, e a folha paga por elas R$ 330,00. No
 * posto do Davi há relógio; no do Nilo, não, e ninguém lhe fez a escala.
 */

const QUEM = ['davi', 'nilo']
const PRIMEIRO_PLANTAO = '2025-10-01'
const casa = await abrirCasa(PRIMEIRO_PLANTAO, 'RH')
const { em, gravar, ler, banco } = casa
const apurarDecimo = noServidor<typeof import('@/afastamentos/decimo/servidor/apurarDecimo.funcao')>('apurarDecimo')

await gravar('empresas/e1', { nome: 'Alfa', cnpj: '11222333000181' })
for (const id of QUEM) {
  const ficha = { nome: id, status: 'Ativo', empresaId: 'e1', cargo: 'Porteiro', vinculo: 'CLT - Prazo Indeterminado' }
  const contrato = { admissao: PRIMEIRO_PLANTAO, salarioCentavos: 2200_00, almocoAutomatico: true }
  await gravar(`funcionarios/${id}`, { ...ficha, ...contrato })
}
const plantao = { tipoJornada: '12x36', diaBase: PRIMEIRO_PLANTAO, horaEntrada: '07:00', horaSaida: '19:00' }
await gravar('escalas/davi', { funcionarioId: 'davi', postoId: 'p', status: 'Ativo', ...plantao, intervaloMin: 60 })

for (const mes of ['2025-10', '2025-11', '2025-12']) {
  // Both dates parse as UTC midnight, so the difference is a whole number of days: even is a
  // shift, odd a day off. 4 October is 3 days on, so off. The count runs on across months, which
  // makes 1 November (31 days on) a day off too.
  const folga = (dia: string) => (Date.parse(dia) - Date.parse(PRIMEIRO_PLANTAO)) % (2 * 86_400_000) !== 0
  // Skips the first day off and takes the next two: 4 and 6 October, then 3 and 5 in both November
  // and December.
  const [, uma, outra] = diasDoMes(mes).filter(folga)
  await casa.baterPonto('davi', [...diasDoMes(mes).filter(dia => !folga(dia)), uma!, outra!], 'E07:00 S19:00')
  em(`${proximaCompetencia(mes)}-02`)
  // Each covered shift is 12 hours less a one-hour break, so two give 22 hours, or 1320 minutes.
  // At 330_00 that is 15_00 an hour.
  const horas = { natureza: 'horaExtraMes', quantidadeMinutos: 22 * 60, descricao: 'Duas folgas cobertas' }
  const { recusas } = await gravarLancamentos(
    QUEM.map(id => ({
      ...{ id: id + mes, competencia: mes, empresaId: 'e1', funcionarioId: id, funcionarioNome: id, ...horas },
    })),
  )
  expect(recusas).toEqual([])
  // Davi's covered days are both punched and entered by hand; getting the same 330_00 as Nilo
  // shows they are paid once.
  expect((await casa.folha(mes, 'e1')).pessoas.map(({ r }) => r.horaExtra)).toEqual([330_00, 330_00])
  // A de dezembro ainda está por fechar quando um deles sai.
  if (mes < '2025-12') await casa.fecharFolha(mes, 'e1', `${proximaCompetencia(mes)}-05`)
}

async function mediaDasFeriasDe(id: string): Promise<number> {
  // The accrual period holds just the three months worked: 3 × 330_00 / 3 = 330_00. Spread over
  // twelve months it would be 82_50.
  const doAno = { aquisitivoDe: PRIMEIRO_PLANTAO, aquisitivoAte: '2025-12-31' }
  const ferias = { inicio: '2026-01-12', diasGozados: 30, diasAbono: 0, ...doAno } as Ferias
  const dela = <T extends { funcionarioId: string }>(lista: T[]) => lista.filter(um => um.funcionarioId === id)
  const periodo = { de: PRIMEIRO_PLANTAO, ate: '2025-12-31' }
  // Nilo has neither punches nor a schedule, so both lists come out empty and his average rests on
  // the entries alone.
  const trabalho = {
    batidas: (await lerRegistrosDoPonto(banco, AMBIENTE_DE_TESTE, periodo, id)).pontos.get(id) ?? [],
    lotacoes: dela(await ler<Lotacao>('escalas')),
    lancamentos: dela(await ler<LancamentoDaPrevia>('lancamentos_previa')),
    ...{ postos: [], contratos: [], diarias: [] },
  }
  const ficha = (await ler<Funcionario>('funcionarios')).find(um => um.id === id)!
  const pedido = { ferias, ficha, trabalho, parametros: PARAMETROS_DO_DP_PADRAO }
  return calcularPeriodoDeFerias(pedido, fonteDaBase()).mediaVariaveisCentavos
}

test.each(QUEM)(
  'as folgas que cobriu contam por mês, no 13º, nas férias e na saída, o que se pagou delas: %s',
  async id => {
    const decimo = (await apurarDecimo({ ano: 2025, pessoas: [id] }))[0]!
    const termo = await congelarAcerto(banco, id, { desligamento: '2026-01-12' })
    const medias = [decimo.entrada.mediaVariaveisCentavos, await mediaDasFeriasDe(id), termo.calculo.mediaCentavos]
    expect(medias).toEqual([330_00, 330_00, 330_00])
    expect(decimo.mesesSemPonto).toBeUndefined()
  },
)
