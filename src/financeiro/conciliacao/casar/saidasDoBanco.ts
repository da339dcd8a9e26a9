import type { Dia } from '@/data/calendario/dias'
import { agruparPor } from '@/data/empresa/agruparPor'
import { despesaDaFolha } from '../../custoDaFolha/despesaDaFolha'
import type { Despesa } from '../../despesa'
import { ehSalarioDaFolha } from '../linhas/folha'
import { documentoDoMemo } from '../linhas/memo'
import { carimbosDoTitulo } from './carimbos'
import { valorDaLinha } from './dinheiroQueVolta'
import { tituloCancelado } from './titulo'

export interface Saida {
  em: Dia
  memo: string
  /** Não pagou uma conta que já havia, de outra coisa. */
  daFolha: boolean
}

const chaveDaSaida = (documento: string | undefined, centavos: number) => `${documento ?? ''}/${centavos}`

/**
 * O que as linhas do banco já levaram, por quem o recebeu e pelo valor: há milhares de salários iguais. Cada linha, uma vez: a que
 * pagou duas contas tem um carimbo em cada.
 */
function lerSaidas(despesas: readonly Despesa[]) {
  const porLinha = new Map<string, Saida & { chave: string }>()
  for (const despesa of despesas.filter(um => !tituloCancelado(um))) {
    const daFolha = ehSalarioDaFolha(despesa) || despesaDaFolha(despesa) || !!despesa.criadoPelaLinha
    for (const carimbo of carimbosDoTitulo(despesa)) {
      const { fitid, em, memo } = carimbo
      const chave = chaveDaSaida(documentoDoMemo(memo)?.digitos, valorDaLinha(despesa, carimbo))
      porLinha.set(`${fitid}@${em}@${chave}`, { em, memo, daFolha, chave })
    }
  }
  return agruparPor([...porLinha.values()], ({ chave }) => chave)
}

/** Quem diz o que o banco já levou de um valor, para um documento ou, sem ele, para ninguém em particular. */
export function procuradorDeSaidas(despesas: readonly Despesa[]) {
  let saidas: ReturnType<typeof lerSaidas> | undefined
  return (documento: string | undefined, centavos: number): readonly Saida[] => {
    saidas ??= lerSaidas(despesas)
    return saidas.get(chaveDaSaida(documento, centavos)) ?? []
  }
}
