import type { Dia } from '@/data/calendario/dias'
import { agruparPor } from '@/data/empresa/agruparPor'
import type { Despesa } from '@/data/lancamentos/despesa'
import { despesaDaFolha } from '../../custoDaFolha/despesaDaFolha'
import { ehSalarioDaFolha } from '../linhas/folha'
import { documentoDoMemo } from '../linhas/memo'
import type { FuncionarioDaLinha } from '../linhas/tipos'
import { carimbosDoTitulo } from './carimbos'
import { valorDaLinha } from './dinheiroQueVolta'
import type { procuradorDeQuemRecebeu } from './quemRecebeu'
import { tituloCancelado } from './titulo'

export interface Saida {
  em: Dia
  memo: string
  /** Não pagou uma conta que já havia, de outra coisa. */
  daFolha: boolean
  contaId?: string | null
}

const chave = (de: string | undefined, centavos: number) => `${de ?? ''}/${centavos}`

type SaidaLida = Saida & { documento?: string; centavos: number }

/**
 * O que as linhas do banco já levaram, por quem o recebeu e pelo valor: há milhares de salários iguais. Cada linha, uma vez: a que
 * pagou duas contas tem um carimbo em cada.
 */
function lerSaidas(despesas: readonly Despesa[]) {
  const porLinha = new Map<string, SaidaLida>()
  for (const despesa of despesas.filter(um => !tituloCancelado(um))) {
    const daFolha = ehSalarioDaFolha(despesa) || despesaDaFolha(despesa) || !!despesa.criadoPelaLinha
    for (const carimbo of carimbosDoTitulo(despesa)) {
      const { fitid, em, memo, contaId } = carimbo
      const [documento, centavos] = [documentoDoMemo(memo)?.digitos, valorDaLinha(despesa, carimbo)]
      porLinha.set(`${fitid}@${em}@${chave(documento, centavos)}`, { em, memo, daFolha, contaId, documento, centavos })
    }
  }
  const todas = [...porLinha.values()]
  return {
    porDocumento: agruparPor(todas, ({ documento, centavos }) => chave(documento, centavos)),
    porValor: agruparPor(todas, ({ centavos }) => centavos),
  }
}

/** Quem diz o que o banco já levou de um valor. */
export function procuradorDeSaidas(
  despesas: readonly Despesa[],
  { peloNome }: Pick<ReturnType<typeof procuradorDeQuemRecebeu>, 'peloNome'>,
) {
  let lidas: ReturnType<typeof lerSaidas> | undefined
  const ler = () => {
    lidas ??= lerSaidas(despesas)
    return lidas
  }
  const porQuemRecebeu = new Map<number, ReadonlyMap<string | undefined, readonly SaidaLida[]>>()
  const doValor = (centavos: number) => {
    if (!porQuemRecebeu.has(centavos)) {
      const deles = ler().porValor.get(centavos) ?? []
      const quem = ({ em, memo }: Saida) => peloNome({ data: em, valorCentavos: -centavos, memo })?.id
      porQuemRecebeu.set(centavos, agruparPor(deles, quem))
    }
    return porQuemRecebeu.get(centavos)!
  }
  return {
    deste: (centavos: number): readonly Saida[] => ler().porValor.get(centavos) ?? [],
    /** As que não dizem quem recebeu: podem ser de todos juntos. */
    paraNinguem: (centavos: number): readonly Saida[] =>
      (doValor(centavos).get(undefined) ?? []).filter(({ documento }) => !documento),
    /** Umas linhas trazem o CPF, e outras só o nome. */
    paraAPessoa({ id, cpfDigitos }: FuncionarioDaLinha, centavos: number): readonly Saida[] {
      const peloNome = doValor(centavos).get(id) ?? []
      if (!cpfDigitos) return peloNome
      const peloCpf = ler().porDocumento.get(chave(cpfDigitos, centavos)) ?? []
      return [...peloCpf, ...peloNome.filter(({ documento }) => !documento)]
    },
  }
}
