import { competenciaFechada } from '@/data/calendario/competenciaFechada'
import { diaBr } from '@/data/calendario/textos'
import type { CarimboDaConciliacao, MarcasDaConciliacao } from '@/data/lancamentos/conciliacao'
import { comoLista } from '../fatura/leitura'

/** As linhas do extrato que pagaram este título e outros com ele. */
export const linhasDeVarios = ({ conciliacao, conciliacoesAnteriores }: MarcasDaConciliacao): CarimboDaConciliacao[] =>
  [...comoLista(conciliacoesAnteriores), ...(conciliacao ? [conciliacao] : [])].filter(
    ({ rateio, daSobra }) => daSobra || (!!rateio && rateio.titulos > 1),
  )

/** Desfeito só aqui, o dinheiro da linha ficaria sem título. Num mês fechado, em que ela não se desfaz, aceita-se. */
export function presoComOutros(titulo: MarcasDaConciliacao, fechadoAte: string | null | undefined): string | null {
  const linha = linhasDeVarios(titulo).find(({ em }) => !competenciaFechada(em, fechadoAte))
  return linha
    ? `Desfaça antes a conciliação com o extrato de ${diaBr(linha.em)}: a linha pagou também outros lançamentos.`
    : null
}
