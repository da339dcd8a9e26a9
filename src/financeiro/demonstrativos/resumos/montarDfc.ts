/*
 * Builds the cash flow summary from invoices and expenses, per month and for the whole range. Each
 * title is turned into dated payments, `realizadas` keeps those inside the requested months and up
 * to today, and each one kept is added both to its month and to the overall total. `totalizar`
 * then derives the groups and the variation from those sums. Counters filled along the way become
 * the warnings, so they are read only after both loops.
 */
import { type Dia, ehDiaIso, type Mes } from '@/data/calendario/dias'
import { hoje as diaDeHoje } from '@/data/calendario/fuso'
import { faturaCancelada } from '@/data/empresa/faturas'
import type { Despesa } from '@/data/lancamentos/despesa'
import type { Fatura } from '@/faturamento/tipos'
import { ehProvisaoDaFolha } from '@/folha/contas/categoriasDaFolha'
import { avisoDasProvisoes } from '../../custoDaFolha/avisoDasProvisoes'
import { classificador } from '../../plano/classificacao'
import { type CategoriaFinanceira, type GrupoDeCategoria, SEM_CATEGORIA } from '../../plano/planoDeContas'
import { abrirRateios } from '../../rateio'
import { type Baixa, entradasDaFatura, saidasDaDespesa } from '../dinheiroDosTitulos'
import {
  daMaiorParaAMenor,
  nomeDaCategoriaDaLinha,
  type PorCategoria,
  somaDasCategorias,
  somarNaCategoria,
  type TotalDaCategoria,
} from './porCategoria'

export interface TotaisDoDfc {
  recebidoCentavos: number
  pagoOperacionalCentavos: number
  geracaoOperacionalCentavos: number
  investimentoCentavos: number
  financiamentoCentavos: number
  variacaoCentavos: number
  porCategoria: TotalDaCategoria[]
}

export type MesDoDfc = TotaisDoDfc & { mes: Mes }

export interface ResumoDoDfc {
  meses: MesDoDfc[]
  totais: TotaisDoDfc
  avisos: string[]
}

/** Já recortadas pela empresa. */
export interface EntradaDoDfc {
  meses: readonly Mes[]
  faturas: readonly Fatura[]
  despesas: readonly Despesa[]
  categorias?: readonly CategoriaFinanceira[]
  hoje?: Dia
}

/**
 * Running sums, changed in place while the titles are visited; amounts are in centavos.
 */
type Movimento = { recebido: number; pago: PorCategoria }

export const avisoDosPagamentosSemCategoria = (n: number): string =>
  `${n} pagamento(s) sem categoria entram como despesa operacional — categorize-os para o DFC contar certo.`

export const avisoDasBaixasFuturas = (n: number): string =>
  `${n} recebimento(s) ou pagamento(s) com data DEPOIS de hoje ficaram fora do realizado: dinheiro só anda até hoje. Confira a data da baixa.`

/**
 * With 100000 received, 60000 operational, 25000 investment and 5000 financing, the operational
 * generation is 40000 and the variation 10000. The variation subtracts every category in `pago`,
 * whatever its group.
 */
function totalizar({ recebido, pago }: Movimento): TotaisDoDfc {
  const porCategoria = daMaiorParaAMenor(pago)
  const de = (...grupos: GrupoDeCategoria[]) => somaDasCategorias(porCategoria.filter(c => grupos.includes(c.grupo)))
  const operacional = de('custo-operacional', 'despesa-operacional')
  return {
    recebidoCentavos: recebido,
    pagoOperacionalCentavos: operacional,
    geracaoOperacionalCentavos: recebido - operacional,
    investimentoCentavos: de('investimento'),
    financiamentoCentavos: de('financiamento'),
    variacaoCentavos: recebido - somaDasCategorias(porCategoria),
    porCategoria,
  }
}

/** Só o dinheiro que andou de verdade, e só até hoje. */
export function montarDfc({ meses, faturas, despesas, categorias, hoje }: EntradaDoDfc): ResumoDoDfc {
  // A missing or malformed `hoje` falls back to the current day.
  const limite = ehDiaIso(hoje) ? hoje : diaDeHoje()
  const novo = (): Movimento => ({ recebido: 0, pago: new Map() })
  const porMes = new Map(meses.map(mes => [mes, novo()]))
  const tudo = novo()
  const contagem = { semCategoria: 0, futuras: 0, provisoes: 0 }
  // The `!` holds only for payments that went through `realizadas`, which drops months outside the
  // map.
  const onde = ({ dia }: Baixa) => [porMes.get(dia.slice(0, 7))!, tudo]
  // Also adds to `contagem.futuras`, so it must run once per title; a second call would count the
  // same future payments again. Payments outside the requested months are not counted as future.
  function realizadas(baixas: Baixa[]): Baixa[] {
    const dosMeses = baixas.filter(({ dia }) => porMes.has(dia.slice(0, 7)))
    const ateHoje = dosMeses.filter(({ dia }) => dia <= limite)
    contagem.futuras += dosMeses.length - ateHoje.length
    return ateHoje
  }

  for (const fatura of faturas.filter(uma => !faturaCancelada(uma)))
    for (const baixa of realizadas(entradasDaFatura(fatura)))
      for (const movimento of onde(baixa)) movimento.recebido += baixa.centavos

  const classificar = classificador(categorias)
  // Shared expenses are opened into their parts first, so each part is classified by itself.
  for (const linha of abrirRateios(despesas).despesas) {
    const baixas = linha.status === 'Cancelada' ? [] : realizadas(saidasDaDespesa(linha))
    // Leaves before the counters below, so an expense with no realised payment in these months
    // raises no warning about provisions or categories.
    if (!baixas.length) continue
    // Payroll provisions are counted for their warning but never reach `pago`.
    if (ehProvisaoDaFolha(linha)) {
      contagem.provisoes++
      continue
    }
    const classe = classificar(linha)
    if (!classe.categoria) contagem.semCategoria++
    // An expense line classified as operational revenue enters neither side: it is not added to
    // `pago` and does not reduce `recebido`.
    if (classe.grupo === 'receita-operacional') continue
    const categoria = {
      categoriaId: classe.categoria?.id ?? SEM_CATEGORIA.id,
      nome: nomeDaCategoriaDaLinha(linha, classe),
      grupo: classe.grupo,
    }
    for (const baixa of baixas)
      for (const { pago } of onde(baixa))
        somarNaCategoria(pago, { ...categoria, valorCentavos: baixa.centavos, lancamentos: 1 })
  }

  const avisos = [
    contagem.semCategoria ? avisoDosPagamentosSemCategoria(contagem.semCategoria) : null,
    contagem.futuras ? avisoDasBaixasFuturas(contagem.futuras) : null,
    avisoDasProvisoes(contagem.provisoes, contagem.provisoes),
    'Empréstimo recebido e aporte de sócio ainda não têm lançamento próprio: o grupo financiamento mostra só as saídas.',
  ]
  return {
    meses: meses.map(mes => ({ mes, ...totalizar(porMes.get(mes)!) })),
    totais: totalizar(tudo),
    avisos: avisos.filter(aviso => aviso !== null),
  }
}
