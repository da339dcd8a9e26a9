import type { Mes } from '@/data/calendario/dias'
import { somaDe } from '@/data/empresa/somaDe'
import type { MesaDeAlguem } from '@/data/servidor/mesa'
import { veValores } from '@/sessao/permissoes/direitos'
import { noiteSeCobra } from '../../faturas/fatura'
import type { Evento } from '../../tipos'
import type { PresencaDeEvento } from '../../tiposDaNoite'
import { avisoDoMesFechado } from '../noitesPorAcertar'
import { contaNosLivros } from '../titulosDosEventos'

interface Noite {
  evento: Pick<Evento, 'data' | 'status' | 'encerradoEm'>
  presencas: readonly PresencaDeEvento[]
}

const custoNosLivros = ({ evento, presencas }: Noite): number => {
  const encerrada = noiteSeCobra(evento)
  return somaDe(presencas, um => (contaNosLivros(um, encerrada) ? um.diariaCentavos! : 0))
}

/** Uma noite como era e como fica. */
export interface NoiteMudada {
  era: Noite
  fica: Noite
}

/**
 * O que se faz a uma noite de um mês que já se entregou passa, e quem o faz ouve quanto o custo dele muda. Vazio, se
 * nenhum muda.
 */
export async function custoNoMesFechado(
  { t, raiz, ator }: Pick<MesaDeAlguem, 't' | 'raiz' | 'ator'>,
  mudadas: readonly NoiteMudada[],
): Promise<string> {
  const meses = new Map<Mes, number>()
  const somar = (noite: Noite, sinal: 1 | -1) => {
    const mes = noite.evento.data.slice(0, 7)
    meses.set(mes, (meses.get(mes) ?? 0) + sinal * custoNosLivros(noite))
  }
  for (const { era, fica } of mudadas) {
    somar(era, -1)
    somar(fica, 1)
  }
  const dp = await t.ler<{ fechadoAte?: Mes }>(`${raiz}/config/dp`)
  const como = { oQue: 'o custo', semValores: !veValores(ator) } as const
  return [...meses]
    .map(([mes, diferencaCentavos]) => avisoDoMesFechado(mes, dp?.fechadoAte, { ...como, diferencaCentavos }))
    .join('')
}
