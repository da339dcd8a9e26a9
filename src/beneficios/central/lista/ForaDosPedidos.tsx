/*
 * Warns about people left out of the month's orders, in two groups: recent admissions, and others
 * who may have working days still to buy. Admissions can be shown from the data at hand. The other
 * group goes through a second component that loads the month's base and keeps those with days to
 * buy. Both end in the same notice, whose button opens a one-off order through a link with people,
 * reason and period.
 */
import { type ReactNode, useMemo } from 'react'
import { useNavigate } from 'react-router'
import type { Funcionario } from '@/cadastro/tipos'
import { type Mes, ultimoDiaDoMes } from '@/data/calendario/dias'
import { mesBr } from '@/data/calendario/textos'
import { useHoje } from '@/data/calendario/useHoje'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { Botao } from '@/data/ui/pagina/Botao'
import { useEmpresa } from '@/sessao/empresa'
import { type ForaDosPedidos as DeFora, linkDoPedidoAvulso, quemFicouFora } from '../../pedidos/pedidoAvulso'
import type { CabecalhoDoPedido, MotivoDoPedidoAvulso } from '../../pedidos/tipos'
import { useBaseDoPedido } from '../useBaseDoPedido'
import { comDiasPorComprar } from './comDiasPorComprar'

const NOMES_A_VISTA = 4

/**
 * `children` is the middle of the sentence, between the head count and the month, so it has to
 * read on from `pessoa(s)`.
 */
interface PropsDoAviso {
  competencia: Mes
  pessoas: readonly DeFora[]
  motivo: MotivoDoPedidoAvulso
  podeMontar: boolean
  children: ReactNode
}

/**
 * Shared notice for both groups; the reason it receives goes into the link and so into the one-off
 * order.
 */
function QuemFicouFora({ competencia, pessoas, motivo, podeMontar, children }: PropsDoAviso) {
  const navegar = useNavigate()
  // An empty list shows nothing, which also covers the time when the base is still loading.
  if (!pessoas.length) return null
  function comprar() {
    // Sorting works on year-month-day text. A person without an admission date contributes '',
    // which sorts first and leads to day 1 below.
    const primeiraAdmissao = pessoas.map(({ func }) => func.admissao ?? '').sort()[0] ?? ''
    // One period serves the whole group, so it has to begin early enough for the first person
    // admitted. In 2026-11, someone from 2025 pulls the start to 2026-11-01; if the earliest
    // admission is 2026-11-12, it starts there.
    const de = primeiraAdmissao.startsWith(competencia) ? primeiraAdmissao : `${competencia}-01`
    const ids = pessoas.map(({ func }) => func.id)
    void navegar(linkDoPedidoAvulso({ ids, motivo, de, ate: ultimoDiaDoMes(competencia) }))
  }
  // Names at most four people, each with the benefits still missing, so that a long list does not
  // swamp the notice.
  const nomes = pessoas.slice(0, NOMES_A_VISTA).map(({ func, faltam }) => `${func.nome} (${faltam.join(', ')})`)
  const resto = pessoas.length - nomes.length
  return (
    <Aviso
      acoes={
        podeMontar && (
          <Botao variante="secundario" onClick={comprar}>
            Comprar os benefícios
          </Botao>
        )
      }
    >
      <b>{pessoas.length} pessoa(s)</b> {children} {mesBr(competencia)}: {nomes.join('; ')}
      {resto > 0 && ` e mais ${resto}`}.
    </Aviso>
  )
}

/** Só a conta dos dias diz se quem ficou fora trabalha no mês, e ela lê muito: faz-se só havendo alguém. */
function QuemTemDias({ candidatos, competencia }: Pick<PropsDoAviso, 'competencia'> & { candidatos: DeFora[] }) {
  // Until the base arrives the list below is empty, so nobody is announced before their days are
  // known.
  const { base } = useBaseDoPedido(competencia)
  const pessoas = useMemo(
    () => (base ? comDiasPorComprar(candidatos, base, competencia) : []),
    [candidatos, base, competencia],
  )
  return (
    <QuemFicouFora competencia={competencia} pessoas={pessoas} motivo="correcao" podeMontar>
      com dias de trabalho, fora dos pedidos de
    </QuemFicouFora>
  )
}

interface Props {
  competencia: Mes
  pedidos: readonly CabecalhoDoPedido[]
  funcionarios: readonly Funcionario[]
  podeMontar: boolean
}

export function ForaDosPedidos({ competencia, pedidos, funcionarios, podeMontar }: Props) {
  const dia = useHoje()
  // The company check runs over the result of `quemFicouFora`, not over its input, so that
  // function sees the full lists of orders and staff.
  const { pertenceEmpresa } = useEmpresa()
  // Recomputed when the day changes too, because who is left out is worked out against today's
  // date.
  const { admitidos, comDias } = useMemo(() => {
    const deFora = quemFicouFora({ competencia, hoje: dia, pedidos, funcionarios })
    // Quem depois se transferiu é da empresa em que estava no mês: é ela que lhe compra os vales dele.
    const daEmpresa = ({ func }: DeFora) => pertenceEmpresa(func.empresaId)
    return { admitidos: deFora.admitidos.filter(daEmpresa), comDias: deFora.comDias.filter(daEmpresa) }
  }, [competencia, dia, pedidos, funcionarios, pertenceEmpresa])
  // The second group is mounted just for those who may build and when there is a candidate.
  // Mounting is what triggers the load of the base, so dropping either condition would make it run
  // for nothing. It is also why `QuemTemDias` can pass `podeMontar` as plain true.
  return (
    <>
      <QuemFicouFora competencia={competencia} podeMontar={podeMontar} pessoas={admitidos} motivo="admissao">
        com admissão recente, fora dos pedidos de
      </QuemFicouFora>
      {podeMontar && comDias.length > 0 && <QuemTemDias competencia={competencia} candidatos={comDias} />}
    </>
  )
}
