import type { Cliente } from '@/cadastro/tipos'
import { type Dia, somarDias } from '@/data/calendario/dias'
import { agruparPor } from '@/data/empresa/agruparPor'
import { faturaCancelada, faturaPaga, faturaPrevista } from '@/data/empresa/faturas'
import { somaDe } from '@/data/empresa/somaDe'
import { cobrancaDaFatura, pagadorPelosCadastros } from '@/faturamento/cobrar/agrupada/juntar'
import { saldoDaFatura } from '@/faturamento/fatura/dinheiroDaFatura'
import { saldoSePagoEm } from '@/faturamento/retencoes/retencoesNaBaixa'
import type { Contrato, Fatura } from '@/faturamento/tipos'
import { primeiraDesde } from './agendaDeTitulos'
import { conjuntosPorSoma, paraCombinar, type TituloParaCombinar } from './combinacoes'
import { distanciaEmDias, encargosPorAlto, JANELA_DE_DIAS, umaFatura } from './titulo'

export interface AReceber {
  faturas: readonly Fatura[]
  nomesDeClientes?: ReadonlyMap<string, string>
  /** Dizem quem paga pelos outros. */
  clientes?: readonly Cliente[]
  contratos?: readonly Contrato[]
}

export interface Aberta {
  fatura: Fatura
  vence: Dia
  /** O saldo, se for paga no dia da linha. */
  valorCentavos: number
  saldos: { pelaNota: number; noDia: number }
  /** O menos e o mais que por ela se pode pagar nesse dia. */
  entre: readonly [number, number]
}

/** Quem não diz quem é pode ser qualquer um, mas não por uma fatura que já ninguém esperava. */
const DIAS_DE_QUEM_NAO_SE_CONHECE = 60

export const ehPrevista = ({ fatura }: Aberta) => faturaPrevista(fatura)

function umaVezPorFatura<T>(ler: (fatura: Fatura) => T) {
  const lidas = new Map<Fatura, T>()
  return (fatura: Fatura): T => {
    if (!lidas.has(fatura)) lidas.set(fatura, ler(fatura))
    return lidas.get(fatura)!
  }
}

/** Prepara uma vez o que está por receber, e devolve quem o acha no dia de uma linha, por quem o deve ou pelo valor. */
export function procuradorDoAReceber({ faturas, clientes = [], contratos = [], nomesDeClientes }: AReceber) {
  function preparar() {
    const peloCadastro = pagadorPelosCadastros(contratos, clientes)
    // A cobrança que já seguiu continua a ser de quem a recebeu.
    const pagadorDe = (fatura: Fatura) => cobrancaDaFatura(fatura)?.pagadorClienteId ?? peloCadastro(fatura)
    const abertas = faturas
      .filter(fatura => fatura.dataVencimento && !faturaCancelada(fatura) && !faturaPaga(fatura))
      .sort((a, b) => a.dataVencimento!.localeCompare(b.dataVencimento!))
    return {
      abertas,
      pagadorDe,
      doCliente: agruparPor(abertas, ({ clienteId }) => clienteId),
      doPagador: agruparPor(abertas, fatura => pagadorDe(fatura) !== fatura.clienteId && pagadorDe(fatura)),
      agrupadas: agruparPor(abertas.filter(cobrancaDaFatura), fatura => cobrancaDaFatura(fatura)!.id),
    }
  }
  let preparado: ReturnType<typeof preparar> | undefined

  /** As próprias antes das de quem paga por outros. */
  function devidasPor(ids: readonly string[]): Fatura[] {
    const { doCliente, doPagador } = preparado!
    return [...new Set([doCliente, doPagador].flatMap(de => ids.flatMap(id => de.get(id) ?? [])))]
  }

  /** Muitas linhas do mesmo dia perguntam pelas mesmas faturas, e centenas trazem o mesmo começo de nome. */
  function prepararODia(dia: Dia) {
    const ler = umaVezPorFatura((fatura): Aberta => {
      const saldos = { pelaNota: saldoDaFatura(fatura), noDia: saldoSePagoEm(fatura, dia) }
      const vence = fatura.dataVencimento!.slice(0, 10)
      const maior = Math.max(saldos.pelaNota, saldos.noDia)
      const encargos = vence < dia ? Math.ceil(encargosPorAlto(maior, distanciaEmDias(vence, dia))) : 0
      return {
        fatura,
        vence,
        valorCentavos: saldos.noDia,
        saldos,
        entre: [Math.min(saldos.pelaNota, saldos.noDia), maior + encargos],
      }
    })
    const abertas = (quais: readonly Fatura[]) => quais.map(ler).filter(({ valorCentavos }) => valorCentavos > 0)
    const comoTitulo = umaVezPorFatura(fatura => paraCombinar(umaFatura(fatura), dia, nomesDeClientes))

    const [de, ate] = [somarDias(dia, -DIAS_DE_QUEM_NAO_SE_CONHECE), somarDias(dia, JANELA_DE_DIAS)]
    const perto = preparado!.abertas.filter(({ dataVencimento: vence }) => vence! >= de && vence!.slice(0, 10) <= ate)
    const porValor = abertas(perto).sort((a, b) => a.valorCentavos - b.valorCentavos)
    const cobrancas = [...preparado!.agrupadas.values()].map(abertas).filter(delas => delas[1])
    const [cobrancasPelaNota, cobrancasPeloDia] = (['pelaNota', 'noDia'] as const).map(qual =>
      agruparPor(cobrancas, delas => somaDe(delas, ({ saldos }) => saldos[qual])),
    )
    let conjuntos: ReturnType<typeof conjuntosPorSoma> | undefined

    function devidasPorEstes(ids: readonly string[]) {
      const delas = abertas(devidasPor(ids))
      const [pagadores, quemPaga] = [new Set(ids), preparado!.pagadorDe]
      let titulos: TituloParaCombinar[] | undefined
      /** Quem paga por outros junta as deles às suas. */
      const comOPagador = () =>
        delas
          .filter(um => !ehPrevista(um))
          .map(({ fatura }) => {
            const [um, donoId] = [comoTitulo(fatura), quemPaga(fatura)]
            return pagadores.has(donoId) && donoId !== um.donoId ? { ...um, donoId } : um
          })
      return {
        abertas: delas,
        faturas: new Set(delas.map(({ fatura }) => fatura)),
        paraJuntar: () => {
          titulos ??= comOPagador()
          return titulos
        },
      }
    }
    const porQuem = new Map<string, ReturnType<typeof devidasPorEstes>>()

    return {
      /** De milhares, só as que podem ter este valor. */
      comValorPerto(valorCentavos: number, diferenca: number): Aberta[] {
        const [desde, ate] = [1 - diferenca, 1 + diferenca].map(vezes => primeiraDesde(porValor, valorCentavos * vezes))
        return porValor.slice(desde, ate)
      },
      /** As cobranças agrupadas deste valor: pagam-se de uma vez, como uma fatura. */
      cobrancasDe: (valorCentavos: number): Aberta[][] =>
        [cobrancasPeloDia, cobrancasPelaNota].flatMap(delas => delas!.get(valorCentavos) ?? []),
      queSomam(valorCentavos: number) {
        conjuntos ??= conjuntosPorSoma(porValor.filter(um => !ehPrevista(um)).map(({ fatura }) => comoTitulo(fatura)))
        return conjuntos.get(valorCentavos) ?? []
      },
      devemEstes(ids: readonly string[]) {
        const quem = ids.join()
        if (!porQuem.has(quem)) porQuem.set(quem, devidasPorEstes(ids))
        return porQuem.get(quem)!
      },
    }
  }
  const dias = new Map<Dia, ReturnType<typeof prepararODia>>()

  return {
    quemPaga: (fatura: Fatura): string => preparado!.pagadorDe(fatura),
    noDia(dia: Dia) {
      preparado ??= preparar()
      if (!dias.has(dia)) dias.set(dia, prepararODia(dia))
      return dias.get(dia)!
    },
  }
}
