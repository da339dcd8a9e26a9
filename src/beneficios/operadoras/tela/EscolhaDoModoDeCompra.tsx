/*
 * Lets a company say, for one transport system, whether it buys through the operator's package or
 * by typing into the portal, which decides if the fee enters the order's cost. The choice is read
 * from and written to compraPorSistema, keyed by system; with none made, the note explains that
 * the fee is counted.
 */
import { HandCoins } from 'lucide-react'
import { useParametrosDP } from '@/cadastro/parametros'
import { hoje } from '@/data/calendario/fuso'
import { comVirgula } from '@/data/texto/numeros'
import { CartoesDeOpcao } from '@/data/ui/formulario/CartoesDeOpcao'
import { NotaDoFormulario } from '@/data/ui/formulario/linhas'
import { Botao } from '@/data/ui/pagina/Botao'
import { nomeDoSistema } from '../../transporte/cartoes'
import { type ModoDeCompra, taxaDaOperadora } from '../../transporte/taxaDaOperadora'
import type { EdicaoDosDados } from './edicao'
import { Secao } from './Secao'

export function EscolhaDoModoDeCompra({ sistema, proprios, mudar }: EdicaoDosDados & { sistema: string }) {
  // Looked up for today, so the text quotes the rate in force now, not that of an order's month.
  const { taxa } = taxaDaOperadora(sistema, 0, hoje(), null, useParametrosDP().config.taxasDasOperadorasVT)
  const modo = proprios.compraPorSistema?.[sistema]
  // Only this system's key is sent. The empty choice, used by the undo button, becomes null so
  // that the system returns to undecided.
  const escolher = (novo: ModoDeCompra | '') => mudar({ compraPorSistema: { [sistema]: novo || null } })
  return (
    <Secao
      Icone={HandCoins}
      titulo="Como esta empresa compra (taxa da operadora)"
      frase="Decide se o custo do pedido leva a taxa."
    >
      <CartoesDeOpcao<ModoDeCompra | ''>
        rotulo={`Como esta empresa compra da ${nomeDoSistema(sistema)}`}
        valor={modo ?? ''}
        aoMudar={escolher}
        opcoes={[
          {
            valor: 'pacote',
            titulo: 'Por arquivo, no pacote da operadora',
            ajuda: taxa
              ? `Paga ${comVirgula(taxa.pct)}% sobre a recarga${taxa.condicao && ` (${taxa.condicao})`}.`
              : 'Sem taxa vigente hoje.',
          },
          {
            valor: 'portal',
            titulo: 'Digitando no portal',
            ajuda: 'Sem taxa: alguém da empresa digita o pedido no portal da operadora.',
          },
        ]}
      />
      {modo ? (
        <Botao variante="fantasma" className="self-start" onClick={() => escolher('')}>
          Desfazer a escolha
        </Botao>
      ) : (
        <NotaDoFormulario>
          Até você escolher, o sistema conta a taxa no custo do pedido. A taxa é custo da empresa e nunca entra no
          desconto do colaborador.
        </NotaDoFormulario>
      )}
    </Secao>
  )
}
