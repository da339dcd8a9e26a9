import { onde } from '@nuvem/cliente/banco'
import { TOTALIZADORES_DO_ESOCIAL } from '@/cadastro/esocial/catalogoDeEventos'
import { useCollection } from '@/data/leituras/ganchos'
import { compararTexto } from '@/data/texto/basico'
import { BlocoDaJanela } from '@/data/ui/janelas/Janela'
import { Valores } from '@/data/ui/pagina/Valores'
import { COLECOES_DO_ESOCIAL } from '../../eventos/colecoes'
import { valoresDoTotalizador } from '../../mes/textosDaConferencia'
import type { TotalizadorDoEsocial } from '../../tipos'

const NOMES: Readonly<Record<string, { nome: string }>> = TOTALIZADORES_DO_ESOCIAL

/** Os totais que o governo devolveu em resposta a um evento. */
export function Totalizadores({ eventoId }: { eventoId: string }) {
  const { data } = useCollection<TotalizadorDoEsocial>(
    COLECOES_DO_ESOCIAL.totalizadores,
    onde('eventoId', '==', eventoId),
  )
  return data
    .toSorted((a, b) => compararTexto(a.codigo, b.codigo))
    .map(total => (
      <BlocoDaJanela
        key={total.id}
        titulo={`${total.codigo} · ${NOMES[total.codigo]?.nome ?? ''}`}
        apoio={total.ambiente === 'falso' && 'Totais de ensaio, sem valor.'}
      >
        <Valores linhas={valoresDoTotalizador(total).map(({ rotulo, texto }) => [rotulo, texto])} />
      </BlocoDaJanela>
    ))
}
