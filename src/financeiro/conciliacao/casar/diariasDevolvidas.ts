/*
 * Suggests that money coming in may be Pix the bank sent back after debiting a whole batch file of
 * daily payments. The expenses are read once into a list of debits, each with what is still to be
 * returned, and the line is compared with the recent ones. A debit with a known difference is
 * tried first, and only then one with no difference at all. The answer is at most one message, and
 * the books stay untouched.
 */
import type { Dia } from '@/data/calendario/dias'
import { diaBr } from '@/data/calendario/textos'
import { agruparPor } from '@/data/empresa/agruparPor'
import { somaDe } from '@/data/empresa/somaDe'
import type { Despesa } from '@/data/lancamentos/despesa'
import type { Livros } from './baixasDaLinha'
import { carimbosDoTitulo } from './carimbos'
import type { Recado } from './jaNosLivros'
import { ehOArquivoInteiro, levaOsRecusados, remessaDoPix } from './pixDasRemessas'
import type { LinhaQueEntra } from './quemPagou'
import { dizQueVoltou, nomeiaAlguemDeFora, pagoHaPouco } from './salariosQueVoltam'
import { ehDosEventos } from './titulo'

const nomeDe = ({ descricao = '' }: Despesa) => descricao.replace(/^Remessa (NSA \d+).*/, 'remessa $1')

interface Debitado {
  nome: string
  em: Dia
  /** Tudo o que a linha levou; zero, se ela ainda não se casou. */
  total: number
  /**
   * What was debited beyond the Pix found, or beyond the title's own share. A file of 1,000.00
   * with 940.00 in Pix of the same remessa gives 60.00.
   */
  devolve: number
}

function lerDebitados(despesas: readonly Despesa[]): Debitado[] {
  const arquivos = despesas.filter(ehOArquivoInteiro)
  const pixDe = agruparPor(
    despesas.filter(um => ehDosEventos(um) && !ehOArquivoInteiro(um)),
    ({ id }) => remessaDoPix(id).remessaId,
  )
  return arquivos.flatMap((arquivo): Debitado[] => {
    const nome = nomeDe(arquivo)
    if (levaOsRecusados(arquivo)) {
      const foram = somaDe(pixDe.get(remessaDoPix(arquivo.id).remessaId) ?? [], um => um.valorCentavos)
      return [{ nome, em: arquivo.dataVencimento!, total: 0, devolve: arquivo.valorCentavos - foram }]
    }
    return carimbosDoTitulo(arquivo).flatMap(({ em, rateio }) =>
      rateio?.titulos === 1
        ? { nome, em, total: rateio.totalCentavos, devolve: rateio.totalCentavos - rateio.parteCentavos }
        : [],
    )
  })
}

/** O banco debita o arquivo das diárias de uma vez, e devolve à parte os Pix que recusou. */
export function procuradorDasDiariasDevolvidas({ despesas, cadastrados }: Livros) {
  let debitados: Debitado[] | undefined
  return (linha: LinhaQueEntra): Recado[] => {
    const { data, valorCentavos, memo } = linha
    if (!dizQueVoltou(memo) || nomeiaAlguemDeFora(linha, cadastrados)) return []
    // Read at the first line that speaks of a return, then kept for the following ones.
    debitados ??= lerDebitados(despesas)
    const perto = debitados.filter(um => pagoHaPouco(um, data))
    const recusados = perto.find(({ devolve }) => valorCentavos <= devolve)
    if (recusados)
      return [{ texto: `Pode ser o que o banco devolve da ${recusados.nome}, que debitou inteira: ignore esta linha.` }]
    // With no difference on record, a smaller amount can only hint at a refused Pix. An unmatched
    // debit has total 0, so no positive amount falls below it.
    const inteiro = perto.find(({ devolve, total }) => !devolve && valorCentavos < total)
    if (!inteiro) return []
    const texto = `Pode ser um Pix da ${inteiro.nome}, que o banco debitou inteira em ${diaBr(inteiro.em)} e depois recusou: desfaça aquela linha e, depois de ler o retorno do banco, case-a outra vez.`
    return [{ texto }]
  }
}
