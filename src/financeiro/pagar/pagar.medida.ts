/*
 * Measures how much slower and heavier the expense list gets as paid months pile up. It seeds one
 * month on a server of its own, opens the list, seeds up to 24 months and opens it again. The
 * results are ratios between the two, so the speed of the machine weighs less than it would in
 * absolute times.
 */
import { abrirServidorProprio } from '@ferramentas/base/servidorProprio'
import { DIA_DAS_MEDIDAS } from '@ferramentas/medidas/empresaGrande'
import { type Medir, mediana } from '@ferramentas/medidas/medida'
import { naPagina } from '@ferramentas/medidas/naPagina'
import { caminhoDaColecao } from '@nuvem/comum/caminhos'
import { Lote } from '@nuvem/servidor/banco'
import type { Page } from '@playwright/test'
import { AMBIENTE_DE_DEMONSTRACAO } from '@/data/demonstracao/quemEntra'
import { ORIGEM_DA_PONTE } from '@/data/lancamentos/despesa'
import { mesesAtras } from '@/faturamento/demonstracao/historia'
import { CATEGORIAS_DA_PONTE } from '@/folha/contas/categoriasDaFolha'

/**
 * With the provisions this makes 450 accounts a month, or 10,800 after 24 months.
 */
const PAGAS_POR_MES = 400
const PROVISOES_POR_MES = 50
const ABERTURAS = 5

function contasDoMes(meses: number): Lote {
  const lote = new Lote()
  // The date goes into the document id as well, so seeding another month adds accounts instead of
  // merging into earlier ones.
  const em = `${mesesAtras(DIA_DAS_MEDIDAS, meses)}-01`
  for (let i = 0; i < PAGAS_POR_MES + PROVISOES_POR_MES; i++) {
    const conta = { descricao: `Conta ${i}`, valorCentavos: 100_00, dataCompetencia: em, dataVencimento: em }
    // The first 400 are paid in full on the first of the month; the last 50 are pending payroll
    // provisions.
    const situacao =
      i < PAGAS_POR_MES
        ? { status: 'Pago', dataPagamento: em, pagamentos: [{ em, valorCentavos: 100_00 }] }
        : { status: 'Pendente', origem: ORIGEM_DA_PONTE, categoriaId: CATEGORIAS_DA_PONTE.provisoes }
    lote.mesclar(`${caminhoDaColecao(AMBIENTE_DE_DEMONSTRACAO, 'despesas')}/medida-${em}-${i}`, {
      ...conta,
      ...situacao,
    })
  }
  return lote
}

async function abrirALista(pagina: Page) {
  // CDP sessions exist only in Chromium-based browsers, so the measure must run in one.
  const cdp = await pagina.context().newCDPSession(pagina)
  const [tempos, memorias]: [number[], number[]] = [[], []]
  for (let i = 0; i < ABERTURAS; i++) {
    const inicio = performance.now()
    await pagina.goto('/app/despesas')
    // Waits for a count of at least three digits, so the clock does not stop on a list still
    // without its data.
    await pagina.getByRole('button', { name: /\d{3} · Pagas/ }).waitFor()
    tempos.push(performance.now() - inicio)
    // Collecting garbage first leaves mostly memory still in use to be read. The time was stored
    // before this, so the collection does not lengthen it.
    await cdp.send('HeapProfiler.collectGarbage')
    memorias.push((await cdp.send('Runtime.getHeapUsage')).usedSize)
  }
  return { tempo: mediana(tempos), memoria: mediana(memorias) }
}

export const medir: Medir = async () => {
  const servidor = await abrirServidorProprio({ agora: DIA_DAS_MEDIDAS })
  await servidor.semear(contasDoMes(0))
  return naPagina(servidor, 'financeiro', async pagina => {
    // A primeira rodada só aquece: fria, faria a régua parecer mais lenta do que é.
    await abrirALista(pagina)
    const comUm = await abrirALista(pagina)
    // Month 0 is already there; months 1 to 23 bring the total to 24.
    for (let meses = 1; meses < 24; meses++) await servidor.semear(contasDoMes(meses))
    const com24 = await abrirALista(pagina)
    // A limit of 1.5 lets an opening of 400 ms grow to 600 ms.
    return [
      { nome: 'abrir o Contas a Pagar: 24 meses pagos ÷ 1', valor: com24.tempo / comUm.tempo, limite: 1.5 },
      { nome: 'memória do Contas a Pagar: 24 meses pagos ÷ 1', valor: com24.memoria / comUm.memoria, limite: 1.2 },
    ]
  })
}
