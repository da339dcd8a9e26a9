import type { Dia } from '@/data/calendario/dias'
import { agruparPor } from '@/data/empresa/agruparPor'
import { palavras } from '@/data/texto/basico'
import { despesaDaFolha } from '../../custoDaFolha/despesaDaFolha'
import type { Despesa } from '../../despesa'
import { ehSalarioDaFolha } from '../linhas/folha'
import { documentoDoMemo, nomeAparece } from '../linhas/memo'
import { carimbosDoTitulo } from './carimbos'
import { valorDaLinha } from './dinheiroQueVolta'
import { tituloCancelado } from './titulo'

export interface Saida {
  em: Dia
  memo: string
  /** Não pagou uma conta que já havia, de outra coisa. */
  daFolha: boolean
}

const chave = (de: string | undefined, centavos: number) => `${de ?? ''}/${centavos}`

/**
 * O que as linhas do banco já levaram, por quem o recebeu e pelo valor: há milhares de salários iguais. Cada linha, uma vez: a que
 * pagou duas contas tem um carimbo em cada.
 */
function lerSaidas(despesas: readonly Despesa[]) {
  const porLinha = new Map<string, Saida & { documento?: string; centavos: number }>()
  for (const despesa of despesas.filter(um => !tituloCancelado(um))) {
    const daFolha = ehSalarioDaFolha(despesa) || despesaDaFolha(despesa) || !!despesa.criadoPelaLinha
    for (const carimbo of carimbosDoTitulo(despesa)) {
      const { fitid, em, memo } = carimbo
      const [documento, centavos] = [documentoDoMemo(memo)?.digitos, valorDaLinha(despesa, carimbo)]
      porLinha.set(`${fitid}@${em}@${chave(documento, centavos)}`, { em, memo, daFolha, documento, centavos })
    }
  }
  const todas = [...porLinha.values()]
  const palavrasDoBanco = todas
    .filter(({ documento }) => !documento)
    .flatMap(saida => [...new Set(palavras(saida.memo))].map(palavra => ({ saida, palavra })))
  return {
    porDocumento: agruparPor(todas, ({ documento, centavos }) => chave(documento, centavos)),
    porPalavra: agruparPor(palavrasDoBanco, ({ palavra, saida }) => chave(palavra, saida.centavos)),
  }
}

/** Quem diz o que o banco já levou de um valor. */
export function procuradorDeSaidas(despesas: readonly Despesa[]) {
  let lidas: ReturnType<typeof lerSaidas> | undefined
  const ler = () => {
    lidas ??= lerSaidas(despesas)
    return lidas
  }
  return {
    /** Para um documento ou, sem ele, para ninguém em particular. */
    paraODocumento: (documento: string | undefined, centavos: number): readonly Saida[] =>
      ler().porDocumento.get(chave(documento, centavos)) ?? [],
    /** Há bancos que só escrevem o nome. */
    paraONome: (nome: string, centavos: number): readonly Saida[] =>
      (ler().porPalavra.get(chave(palavras(nome)[0], centavos)) ?? []).flatMap(({ saida }) =>
        nomeAparece(nome, saida.memo) ? saida : [],
      ),
  }
}
