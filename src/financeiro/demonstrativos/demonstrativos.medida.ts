import { abrirServidorProprio } from '@ferramentas/base/servidorProprio'
import { DIA_DAS_MEDIDAS } from '@ferramentas/medidas/empresaGrande'
import { comparar, cronometrar, type Medida, type Medir, mediana } from '@ferramentas/medidas/medida'
import { naPagina, scriptPorTecla } from '@ferramentas/medidas/naPagina'
import { titulosQuitados } from '@ferramentas/medidas/titulosQuitados'
import { caminhoDaColecao } from '@nuvem/comum/caminhos'
import { Lote } from '@nuvem/servidor/banco'
import type { Page } from '@playwright/test'
import type { Mes } from '@/data/calendario/dias'
import { AMBIENTE_DE_DEMONSTRACAO } from '@/data/demonstracao/quemEntra'
import { ultimosMeses } from '@/faturamento/central/periodoDaCentral'
import { montarDemonstrativo } from './motor/montarDemonstrativo'
import { lerFiltros } from './quadro/filtros'

const CINCO_ANOS = ultimosMeses(DIA_DAS_MEDIDAS.slice(0, 7), 60)
const UM_ANO = CINCO_ANOS.slice(-12)
const REPETICOES = 5

function dreDeUmAno(postos: number) {
  const filtros = lerFiltros(new URLSearchParams({ de: UM_ANO[0]! }), 'dre', DIA_DAS_MEDIDAS)
  const dados = { ...titulosQuitados(UM_ANO, postos), transferencias: [], contas: [], pontos: [], contratos: [] }
  return () => montarDemonstrativo('dre', filtros, [], DIA_DAS_MEDIDAS, dados)
}

function loteDoMes(mes: Mes, postos: number): Lote {
  const lote = new Lote()
  for (const [colecao, lista] of Object.entries(titulosQuitados([mes], postos)))
    for (const { id, ...dados } of lista)
      lote.gravar(`${caminhoDaColecao(AMBIENTE_DE_DEMONSTRACAO, colecao)}/${id}`, dados)
  return lote
}

async function medianaDe(medirUma: () => Promise<number>): Promise<number> {
  // A primeira só aquece.
  await medirUma()
  const tempos: number[] = []
  for (let i = 0; i < REPETICOES; i++) tempos.push(await medirUma())
  return mediana(tempos)
}

const abrirADre = (pagina: Page) =>
  medianaDe(() =>
    cronometrar(async () => {
      await pagina.goto('/app/dre')
      await pagina.getByRole('table').waitFor()
    }),
  )

async function trocarAAnalise(pagina: Page): Promise<number> {
  await pagina.getByRole('button', { name: 'Mais opções' }).click()
  await pagina.getByRole('checkbox', { name: 'Análise vertical' }).focus()
  return medianaDe(() => scriptPorTecla(pagina, ' '))
}

async function medirNaTela(): Promise<Medida[]> {
  const servidor = await abrirServidorProprio({ agora: DIA_DAS_MEDIDAS })
  async function semear(meses: readonly Mes[], postos: number) {
    for (const mes of meses) await servidor.semear(loteDoMes(mes, postos))
  }
  await semear(UM_ANO, 100)
  return naPagina(servidor, 'financeiro', async pagina => {
    const comUmAno = await abrirADre(pagina)
    const comPoucos = await trocarAAnalise(pagina)
    await semear(CINCO_ANOS.slice(0, -12), 100)
    const comCinco = await abrirADre(pagina)
    await semear(UM_ANO.slice(-3), 1_000)
    await pagina.reload()
    await pagina.getByRole('table').waitFor()
    return [
      { nome: 'abrir a DRE de três meses: cinco anos guardados ÷ um', valor: comCinco / comUmAno, limite: 1.5 },
      {
        nome: 'trocar a análise da DRE: dez vezes os lançamentos ÷ uma',
        valor: (await trocarAAnalise(pagina)) / comPoucos,
        limite: 1.5,
      },
    ]
  })
}

export const medir: Medir = async () => [
  {
    nome: 'a DRE de doze meses: 60.000 contas ÷ 6.000',
    valor: await comparar(9, dreDeUmAno(1_000), dreDeUmAno(100)),
    limite: 12,
  },
  ...(await medirNaTela()),
]
