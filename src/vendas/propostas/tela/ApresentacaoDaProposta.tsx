/*
 * Shows what of this proposal's slide deck will not come out as written, and opens the studio to
 * change the deck for this proposal alone. The assembled proposal supplies the deck and the
 * document data; from them come the composition, the two warnings and the studio's content. A
 * saved deck goes to the form through `mudar`, and is stored only when the proposal itself is
 * saved.
 */
import { Presentation } from 'lucide-react'
import { useMemo, useState } from 'react'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { Botao } from '@/data/ui/pagina/Botao'
import { avisoDeTamanhoDoDeck } from '../../apresentacao/deck'
import { foraDaApresentacao } from '../../apresentacao/gerarApresentacao'
import { EstudioDeApresentacao } from '../../estudio/EstudioDeApresentacao'
import { composicaoDoDocumento } from '../dadosDoDocumento'
import type { FormularioDaProposta } from '../salvarProposta'
import type { PropostaMontada } from './useFontesDaProposta'

interface Props {
  montada: PropostaMontada
  /** A proposta tem uma só dela, no lugar da do modelo. */
  propria: boolean
  /**
   * A deck makes the proposal use its own; null gives it up and returns to the model's.
   */
  mudar: (mudanca: Pick<FormularioDaProposta, 'apresentacao'>) => void
}

/** Os slides desta proposta: os que não vão sair, e o estúdio para mudá-los só aqui. */
export function ApresentacaoDaProposta({ montada, propria, mudar }: Props) {
  const [noEstudio, setNoEstudio] = useState(false)
  const { dados: documento, preco, marca, apresentacao } = montada
  const { deck } = apresentacao
  // The composition is rebuilt only when the document, the price result or the brand changes, so
  // opening or closing the studio reuses it.
  const { dados, T } = useMemo(
    () => composicaoDoDocumento(documento, preco.resultado, marca),
    [documento, preco.resultado, marca],
  )
  // `slides` are left out altogether, while `listas` appear but do not fit whole; hence two
  // warnings of different weight.
  const { slides, listas } = foraDaApresentacao({ deck, dados, T, marca: dados.marca })
  return (
    <div className="flex flex-col gap-2">
      <div className="flex flex-wrap gap-2">
        <Botao variante="secundario" icone={<Presentation aria-hidden size={16} />} onClick={() => setNoEstudio(true)}>
          Mudar os slides desta proposta
        </Botao>
        {propria && (
          <Botao variante="fantasma" onClick={() => mudar({ apresentacao: null })}>
            Voltar à apresentação do modelo
          </Botao>
        )}
      </div>
      {slides.length > 0 && <Aviso gravidade="info">Há slides que não vão sair: {slides.join('; ')}.</Aviso>}
      {listas.length > 0 && (
        <Aviso>
          Há listas que não cabem inteiras: {listas.join('; ')}. Junte ou tire itens para o cliente ler todos.
        </Aviso>
      )}
      {noEstudio && (
        <EstudioDeApresentacao
          deck={deck}
          nome={`Apresentação para ${documento.clienteNome}`}
          dados={dados}
          aoSalvar={async novo => {
            // The size is checked before the form changes. Throwing rejects the studio's save with
            // the reason, and the proposal keeps the deck it had.
            const grande = avisoDeTamanhoDoDeck(novo)
            if (grande) throw new Error(grande)
            mudar({ apresentacao: novo })
            return 'Os slides ficaram nesta proposta. Salve-a para os guardar.'
          }}
          aoFechar={() => setNoEstudio(false)}
        />
      )}
    </div>
  )
}
