import { agruparPor } from '@/data/empresa/agruparPor'
import type { LinhaPorExplicar, Livros } from './baixasDaLinha'
import { linhasDos, nomeiaQuemRecebeu, quantoSaiu } from './dinheiroQueVolta'
import { distanciaEmDias, ehDosEventos, JANELA_DE_DIAS } from './titulo'

/**
 * Duas empresas do grupo, ou duas pessoas, pagam a mesma conta: lançada como despesa, a segunda saída passaria por um gasto, e
 * ninguém pediria o dinheiro de volta. O que uma linha criou não conta: não havia conta nenhuma, e o posto de gasolina repete valores.
 */
export function procuradorDoPagoDuasVezes({ despesas }: Livros) {
  const preparar = () =>
    agruparPor(
      linhasDos(despesas.filter(um => !um.criadoPelaLinha && !ehDosEventos(um))),
      ({ valorCentavos }) => valorCentavos,
    )
  let saidas: ReturnType<typeof preparar> | undefined
  return ({ data, valorCentavos, memo }: LinhaPorExplicar): string[] => {
    saidas ??= preparar()
    const outra = saidas
      .get(-valorCentavos)
      ?.find(({ titulo, em }) => distanciaEmDias(em, data) <= JANELA_DE_DIAS && nomeiaQuemRecebeu(memo, titulo))
    return outra
      ? [
          `${quantoSaiu(outra)}. Se a conta se pagou duas vezes, peça o dinheiro de volta, e ignore esta linha e a da devolução.`,
        ]
      : []
  }
}
