import { Botao } from '@/data/ui/pagina/Botao'
import { pedirNaJanela } from '../pessoas/pedirNaJanela'
import type { PropsDaAba } from './useCentral'

interface Props extends PropsDaAba {
  /** O que sai da lista: "O afastamento de Ana". */
  oQue: string
  informar: () => Promise<unknown>
}

/** Do que não se monta aqui, e se declara no site do governo. */
export function JaInformei({ central, oQue, informar }: Props) {
  const confirmar = () =>
    central.confirmar({
      titulo: 'Já informei ao governo',
      rotuloDoBotao: 'Já informei',
      texto: `${oQue} sai desta lista. Nada vai ao governo por aqui.`,
      aoConfirmar: () => pedirNaJanela(informar()),
    })
  return (
    central.podeAgir && (
      <Botao variante="secundario" onClick={confirmar}>
        Já informei
      </Botao>
    )
  )
}
