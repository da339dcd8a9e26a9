/*
 * Card with one car's history in the period: its uses first, then its monthly inspections, both
 * without the plate since the heading already carries it. It keeps no state and passes the row
 * actions down to the two lists.
 */
import { X } from 'lucide-react'
import { pluralizar } from '@/data/texto/basico'
import { BotaoIcone } from '@/data/ui/pagina/Botao'
import { Cartao, CartaoTitulo } from '@/data/ui/pagina/Cartao'
import { MensagemVazia } from '@/data/ui/pagina/Vazio'
import type { Veiculo, Vistoria } from '../tipos'
import type { ResumoDoUso } from '../usos/resumo'
import type { GestosDoUso } from './LinhaDoUso'
import { ListaDeMensais } from './ListaDeMensais'
import { ListaDeUsos } from './ListaDeUsos'

interface Props extends GestosDoUso {
  veiculo: Veiculo | undefined
  resumos: readonly ResumoDoUso[]
  mensais: readonly Vistoria[]
  aoFechar: () => void
}

/**
 * `aoFechar` is taken out so that `gestos` holds just the row actions, which are spread into the
 * list of uses. The empty message needs both lists to be empty, while the count in the heading
 * covers uses alone.
 */
export const HistoricoDoCarro = ({ veiculo, resumos, mensais, aoFechar, ...gestos }: Props) => (
  <Cartao>
    <CartaoTitulo
      acoes={
        <BotaoIcone title="Fechar o histórico" onClick={aoFechar}>
          <X aria-hidden size={16} />
        </BotaoIcone>
      }
    >
      {veiculo?.placa && `${veiculo.placa} · `}Histórico deste carro no período (
      {pluralizar(resumos.length, 'uso', 'usos')})
    </CartaoTitulo>
    <div className="flex flex-col gap-3">
      {resumos.length > 0 && <ListaDeUsos resumos={resumos} comPlaca={false} {...gestos} />}
      <ListaDeMensais
        mensais={mensais}
        conferencia={gestos.conferencia}
        aoAbrir={gestos.aoVerVistoria}
        comPlaca={false}
      />
      {!resumos.length && !mensais.length && (
        <MensagemVazia message="Nenhum uso deste carro no período. Para ver mais para trás, escolha 30 ou 60 dias abaixo." />
      )}
    </div>
  </Cartao>
)
