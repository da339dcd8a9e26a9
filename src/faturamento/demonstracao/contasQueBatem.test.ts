/*
 * Checks that separate collections of the sample company tell the same story. The whole set is
 * generated once for each reference day, and the tests only read it, crossing payroll with
 * assignments, cost sheets with contracts, and invoices with payment times. Most checks collect
 * the names of the offenders and expect an empty list, so a failure shows who broke the rule.
 */
import { empresaGrande } from '@ferramentas/medidas/empresaGrande'
import { describe, expect, test } from 'vitest'
import type { ClienteDeEvento } from '@/cadastro/clienteDeEvento'
import type { Cliente, Funcionario } from '@/cadastro/tipos'
import { mesAnterior } from '@/data/calendario/dias'
import { mapaPorId } from '@/data/empresa/mapaPorId'
import { lotacaoAtivaPorPessoa } from '@/escalas/jornada/lotacao'
import type { Lotacao, Posto } from '@/escalas/tipos'
import { comAsLinhas, type RegistroDe } from '@/folha/calculo/registrosDaFolha'
import { type CabecalhoDaFolha, FOLHA_COM_LINHAS, type LinhaDaFolhaFechada } from '@/folha/folhaFechada'
import { PLANILHAS_DE_CUSTO, type PlanilhaDeCusto } from '@/vendas/planilhas/tipos'
import { dsoNaData } from '../central/recebiveis'
import type { Contrato, Fatura } from '../tipos'

const nomes = (linhas: readonly LinhaDaFolhaFechada[]) => linhas.map(({ funcionarioNome }) => funcionarioNome)

// One day closes a month and the other opens a year, so the months looked back on cross into the
// previous year in the second run.
describe.each(['2026-11-30', '2027-01-04'])('em %s, o que um exemplo diz outro não desmente', async hoje => {
  const acervo = await empresaGrande(1, hoje)
  const contratos = mapaPorId(acervo<Contrato>('contratos'))

  test('quem trabalha de noite recebe por isso em todos os meses, e o bombeiro, a periculosidade', () => {
    const lotacoes = lotacaoAtivaPorPessoa(acervo<Lotacao>('escalas'))
    const fichas = mapaPorId(acervo<Funcionario>('funcionarios'))
    const folhas = comAsLinhas(
      acervo<CabecalhoDaFolha>(FOLHA_COM_LINHAS.colecao),
      acervo<RegistroDe['linhasDoMes']>(FOLHA_COM_LINHAS.linhas),
    )
    for (const { linhas } of folhas) {
      // De quem só trabalhou um dia ou dois, nenhum pode ter sido de noite.
      const pagas = linhas.filter(({ r }) => r.avosPagos > 2)
      // The night shift is recognised by an active assignment starting at exactly 19:00; people
      // without an assignment are left out.
      const daNoite = pagas.filter(({ funcionarioId }) => lotacoes.get(funcionarioId)?.horaEntrada === '19:00')
      expect(nomes(daNoite.filter(({ r }) => !r.adicionalNoturno))).toEqual([])
      // No 12x36 são quinze ou dezesseis noites, e cada uma vale oito horas, com o relógio ou sem ele.
      const maisHoras = Math.max(...daNoite.map(({ r }) => r.horasNoturnasDePagamento))
      // Dividing by 8 turns hours into nights: 120 gives 15 and 128 gives 16. Rounding comes
      // first, so 119.7 hours still passes. A payroll with no night worker fails as well, because
      // the maximum of nothing is -Infinity.
      expect([15, 16]).toContain(Math.round(maisHoras) / 8)
    }
    const bombeiros = folhas
      .flatMap(({ linhas }) => linhas)
      .filter(({ funcionarioId, r }) => r.avosPagos && fichas.get(funcionarioId)?.cargo === 'Bombeiro Civil')
    // Keeps the next check from passing on an empty list. It counts payroll lines, so one person
    // adds one for every payroll they appear in.
    expect(bombeiros.length).toBeGreaterThan(20)
    expect(nomes(bombeiros.filter(({ r }) => !r.periculosidade))).toEqual([])
  })

  test('a planilha de custo de cada posto fica a menos de um quinto do contrato', () => {
    const contratoDoPosto = new Map(acervo<Posto>('postos').map(({ id, contratoId }) => [id, contratoId]))
    const longe = acervo<PlanilhaDeCusto>(PLANILHAS_DE_CUSTO).filter(({ postoId, totalCentavos }) => {
      const { valorMensalCentavos } = contratos.get(contratoDoPosto.get(postoId!)!)!
      // The distance counts both ways: a sheet at 1.21 or at 0.79 of the monthly contract value is
      // listed, one at 1.15 is not.
      return Math.abs(totalCentavos! / valorMensalCentavos! - 1) > 0.2
    })
    expect(longe.map(({ titulo }) => titulo)).toEqual([])
  })

  test('os clientes levam três semanas ou mais a pagar cada mês que acabou', () => {
    const faturas = acervo<Fatura>('faturas')
    for (const haMeses of [1, 2]) {
      const { dias } = dsoNaData(faturas, mesAnterior(hoje.slice(0, 7), haMeses), hoje)
      expect(dias).toBeGreaterThanOrEqual(20)
      expect(dias).toBeLessThanOrEqual(30)
    }
  })

  test('quem contrata postos e noites é um cliente só, com um nome', () => {
    const nomeDe = new Map(acervo<Cliente>('clientes').map(({ cnpj, nome }) => [cnpj, nome]))
    const tambemDosPostos = acervo<ClienteDeEvento>('eventos_clientes').filter(({ cnpj }) => nomeDe.has(cnpj))
    expect(tambemDosPostos.map(({ nome }) => nome)).toEqual(tambemDosPostos.map(({ cnpj }) => nomeDe.get(cnpj)))
    // Exactly one match is required; without this, the comparison above would also pass with no
    // shared client at all.
    expect(tambemDosPostos).toHaveLength(1)
  })
})
