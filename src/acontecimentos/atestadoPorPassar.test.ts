/*
 * Follows a 23-day sick leave that was never handed to INSS into the settlement of a dismissal.
 * The set-up stores the absence, then the test computes the settlement for two leaving dates,
 * hands the leave over and computes it again. Every computation reads the same stored data, so the
 * last result depends on the hand-over having been written and its triggers having finished.
 */
import { expect, test } from 'vitest'
import { afastamentosParaOInss, lancamentoDaPassagem } from '@/afastamentos/afastamentosParaOInss'
import { gravarDias } from '@/afastamentos/ausencias/gravarLancamento'
import { diasDoLancamento, LANCAMENTO_EM_BRANCO } from '@/afastamentos/ausencias/lancamento'
import { entradaDoAcerto } from '@/afastamentos/rescisao/apurarAcerto'
import { apurarDeTeste } from '@/afastamentos/rescisao/servidor/paraTestes'
import type { DetalheDaOcorrencia, Ocorrencia } from '@/afastamentos/tipos'
import { juntarAusenciaEDetalhe } from '@/data/gravacao/ausencias'
import { lancarEscalaZerada } from '@/escalas/zerar/lancarEscalaZerada'
import { abrirCasa } from './paraTestes'

/* Vinte e três dias de atestado que ninguém passou ao INSS; volta ao trabalho, e é dispensada no mesmo mês. */

const { em, gravar, ler, banco, servidor } = await abrirCasa('2026-07-20', 'RH')
await gravar('empresas/e1', { nome: 'Alfa', cnpj: '11222333000181' })
const ficha = { nome: 'Ana', status: 'Ativo', empresaId: 'e1', cargo: 'Porteiro', salarioCentavos: 3000_00 }
const vinculo = 'CLT - Prazo Indeterminado'
await gravar('funcionarios/ana', { ...ficha, vinculo, admissao: '2023-08-01', pontoDesde: '2027-01-01' })
/**
 * 13 days in July plus 10 in August make 23. The 16th is 3 August, where the INSS part begins.
 */
const form = { ...LANCAMENTO_EM_BRANCO, motivo: 'atestado', de: '2026-07-19', ate: '2026-08-10' }
await gravarDias(diasDoLancamento(form, { funcionarioId: 'ana', grupoId: 'a' }))

/**
 * Warnings come after the salary days in one list, so expecting [2] also says that no warning was
 * given.
 */
const acertoEm = async (desligamento: string) => {
  const acerto = await apurarDeTeste(banco, 'ana', desligamento)
  const { entrada } = entradaDoAcerto(acerto, { motivo: 'sem-justa-causa', desligamento })
  return [entrada.avosDeSalario, ...acerto.diasDoInss]
}

test('o acerto diz que ainda paga os dias do INSS, e deixa de os pagar quando eles lhe passam', async () => {
  em('2026-08-22')
  expect(await acertoEm('2026-08-21')).toEqual([
    21,
    'De 03/08/2026 em diante quem paga o afastamento é o INSS, e o saldo de salário ainda paga esses dias: antes de confirmar, passe-o ao INSS em Ausências.',
  ])
  // Quem sai antes do 16º dia não deixa nada ao INSS.
  expect(await acertoEm('2026-08-02')).toEqual([2])

  const ausencias = juntarAusenciaEDetalhe(
    await ler<Ocorrencia>('ocorrencias'),
    await ler<DetalheDaOcorrencia>('ocorrencias_detalhe'),
  )
  const [passagem] = afastamentosParaOInss({ ausencias, periodos: [] })
  const [acao] = lancamentoDaPassagem(passagem!, '2026-08-11', 'lote')
  await lancarEscalaZerada(acao, async () => true)
  await servidor.gatilhos.esperar()
  // From 3 to 10 August are eight INSS days: 21 days of salary become 13.
  expect(await acertoEm('2026-08-21')).toEqual([13])
})
