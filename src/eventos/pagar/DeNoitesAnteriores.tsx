/*
 * Warns of diárias still unpaid from nights before the listed period, and offers the earliest of
 * their days to aoMostrar. It reads in two steps: first the diárias not marked 'pago', then only
 * the nights they belong to, since a cancelled night changes whether they count. With nothing
 * waiting, it renders nothing.
 */
import { onde } from '@nuvem/cliente/banco'
import { CAMPO_ID } from '@nuvem/comum/consulta'
import type { Dia } from '@/data/calendario/dias'
import { mapaPorId } from '@/data/empresa/mapaPorId'
import { somaDe } from '@/data/empresa/somaDe'
import { useCollection } from '@/data/leituras/ganchos'
import { semColecao } from '@/data/leituras/referencias'
import { formatarCentavos } from '@/data/texto/dinheiro'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { Botao } from '@/data/ui/pagina/Botao'
import { diariaConta, foiAoBanco } from '../pagamentoDaPresenca'

interface Props {
  /** O primeiro dia da lista; vazio, ela mostra todas. */
  de: Dia | ''
  aoMostrar: (desde: Dia) => void
}

/** Quem não tinha chave, ou o banco recusou, ainda espera depois de a noite sair do período. */
export function DeNoitesAnteriores({ de, aoMostrar }: Props) {
  const { data: abertas } = useCollection(de ? 'eventos_diarias' : semColecao, onde('pagamento', '!=', 'pago'))
  // Days compare as text, which works for year-month-day values. Those in 'em_remessa' get past
  // the query and are dropped here.
  const deAntes = abertas.filter(um => um.data < de && !foiAoBanco(um) && (um.diariaCentavos ?? 0) > 0)
  const eventoIds = [...new Set(deAntes.map(({ eventoId }) => eventoId))].sort()
  const { data: noites } = useCollection(
    eventoIds.length ? 'eventos_em_lista' : semColecao,
    onde(CAMPO_ID, 'in', eventoIds),
  )
  const porId = mapaPorId(noites)
  const esperam = deAntes.filter(um => {
    const noite = porId.get(um.eventoId)
    // Until its night has been read, a diária is left out of the count and total.
    return noite && diariaConta(noite, um)
  })
  const [primeira] = esperam.map(({ data }) => data).sort()
  if (!primeira) return null
  const n = esperam.length
  const total = formatarCentavos(somaDe(esperam, ({ diariaCentavos }) => diariaCentavos ?? 0))
  return (
    <Aviso
      acoes={
        <Botao variante="escritorio" onClick={() => aoMostrar(primeira)}>
          Mostrar
        </Botao>
      }
    >
      {n} {n === 1 ? 'diária' : 'diárias'} de noites anteriores por pagar: {total}
    </Aviso>
  )
}
