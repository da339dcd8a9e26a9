/*
 * Switches one tab between four listings and hands them what they need. The chosen listing and the
 * quick period are held here, above the lists, so the period is kept while the user moves between
 * them. Two choices share the same event list: with a period it reads by creation date, and with
 * null it reads the central's competência, which is why the period picker is hidden then.
 */
import { mesBr } from '@/data/calendario/textos'
import { PeriodoRapido, usePeriodoRapido } from '@/data/ui/listas/PeriodoRapido'
import { Segmentos } from '@/data/ui/listas/Segmentos'
import { useVistaDaTela } from '@/data/ui/listas/useFiltrosDaTela'
import type { PropsDaAba } from '../useCentral'
import { Eventos } from './Eventos'
import { Lotes } from './Lotes'
import { Trilha } from './Trilha'

export function AbaDeEventos({ central }: PropsDaAba) {
  const [periodo, setPeriodo] = usePeriodoRapido()
  const listas = [
    { valor: 'periodo', rotulo: 'Por período' },
    { valor: 'mes', rotulo: `Competência ${mesBr(central.competencia)}` },
    { valor: 'lotes', rotulo: 'Lotes' },
    { valor: 'trilha', rotulo: 'Quem fez o quê' },
  ]
  const [lista, setLista] = useVistaDaTela('lista', listas)
  return (
    <>
      <Segmentos rotulo="O que listar" valor={lista} opcoes={listas} aoMudar={setLista} />
      {lista !== 'mes' && <PeriodoRapido valor={periodo} aoMudar={setPeriodo} />}
      {lista === 'lotes' && <Lotes central={central} periodo={periodo} />}
      {lista === 'trilha' && <Trilha central={central} periodo={periodo} />}
      {['periodo', 'mes'].includes(lista) && <Eventos central={central} periodo={lista === 'mes' ? null : periodo} />}
    </>
  )
}
