import { compararValores } from '@nuvem/comum/consulta'
import type { Prestador } from '@/cadastro/prestador'
import { diaBr, diaEMes } from '@/data/calendario/textos'
import { compararTexto } from '@/data/texto/basico'
import { formatarCentavos } from '@/data/texto/dinheiro'
import { diariasForaDaVaga } from '../alinhar/alinharDiarias'
import { pixTrocadoHaPouco } from '../alinhar/pixTrocado'
import type { DadosDosEventos } from '../noite/useDadosDosEventos'
import { diariaConta, oQueConferir, temValorCorrigido } from '../pagamentoDaPresenca'
import {
  type RemessasPorId,
  type SituacaoDaDiaria,
  saidaDaDiaria,
  situacaoDaDiaria,
} from '../remessas/estadoDasDiarias'
import type { Evento } from '../tipos'
import { type ElegibilidadeDePagamento, elegibilidadeDoPagamento } from './elegibilidade'

export interface LinhaDaFila extends ElegibilidadeDePagamento {
  id: string
  evento: Evento
  situacao: SituacaoDaDiaria
  /** O que sai, ou saiu, pelo banco. */
  valorCentavos: number
  inssCentavos: number
  /** O preço da vaga, quando a diária não é ele. */
  vagaCentavos: number | null
}

interface Dados extends Pick<DadosDosEventos, 'eventos' | 'presencasIdx'> {
  /** Já por id: é o que mais custa a refazer, e muda menos do que as diárias. */
  fichas: ReadonlyMap<string, Prestador>
  remessas: RemessasPorId
}

const ORDEM: readonly SituacaoDaDiaria[] = [
  'presa',
  'recusado',
  'pendente',
  'retido',
  'em_remessa',
  'aguardando',
  'pago',
]

/** As diárias das noites do período: as que se pagam primeiro, da mais antiga à mais nova. */
export function filaDasDiarias({ eventos, presencasIdx, fichas, remessas }: Dados): LinhaDaFila[] {
  return eventos
    .toSorted((a, b) => compararValores(a.data, b.data) || compararTexto(a.localNome, b.localNome))
    .flatMap(evento => {
      const presencas = (presencasIdx.get(evento.id) ?? []).filter(presenca => diariaConta(evento, presenca))
      const daVaga = new Map(diariasForaDaVaga(evento, presencas).map(({ presenca, para }) => [presenca.id, para]))
      return elegibilidadeDoPagamento(presencas, fichas)
        .map(({ presenca, prestador, pix, motivo }): LinhaDaFila => {
          const { id } = presenca
          const { valorCentavos, inssCentavos } = saidaDaDiaria(presenca, remessas)
          const situacao = situacaoDaDiaria(presenca, remessas)
          const vagaCentavos = daVaga.get(id) ?? null
          // Campo a campo: com milhares de diárias, espalhar um objeto noutro custa dez vezes mais.
          return { id, evento, presenca, prestador, pix, motivo, situacao, valorCentavos, inssCentavos, vagaCentavos }
        })
        .sort((a, b) => compararTexto(a.presenca.prestadorNome, b.presenca.prestadorNome))
    })
    .sort((a, b) => ORDEM.indexOf(a.situacao) - ORDEM.indexOf(b.situacao))
}

export function apoioDaLinha({ presenca, prestador, pix, vagaCentavos }: LinhaDaFila): string {
  const { data, localNome, funcao } = presenca
  const trocada = prestador && pixTrocadoHaPouco(prestador) && prestador.pixAlteradoPeloLink
  return [
    diaEMes(data),
    localNome || '—',
    funcao,
    pix && `PIX ${pix}`,
    temValorCorrigido(presenca) && 'valor corrigido',
    ...oQueConferir(presenca),
    vagaCentavos && `a vaga diz ${formatarCentavos(vagaCentavos)}`,
    prestador?.alteracaoPendente?.pixChave &&
      'pediu troca de PIX (aguarda aprovação em Prestadores — paga a chave atual)',
    trocada && `PIX trocado pela pessoa em ${diaBr(trocada.em)} (antes: ${trocada.deChave || '—'})`,
  ]
    .filter(Boolean)
    .join(' · ')
}
