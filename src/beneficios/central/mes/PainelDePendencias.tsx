/*
 * Groups the month's pendencies for one benefit and offers bulk corrections for some of them. The
 * lines go through agruparPendencias; each group lists its people, and a click on a name passes
 * the id to aoAbrir. A correction button opens its window with the full records of the people in
 * the matching group. Which window is open is the state kept here, while the records are worked
 * out again on each render.
 */
import { useMemo, useState } from 'react'
import { mapaPorId } from '@/data/empresa/mapaPorId'
import { pluralizar } from '@/data/texto/basico'
import { AlertaRecolhivel } from '@/data/ui/avisos/AlertaRecolhivel'
import { Botao } from '@/data/ui/pagina/Botao'
import { useAuth } from '@/sessao/contexto'
import type { Beneficio } from '../../compraDeBeneficio'
import { podeDarPerfil } from '../../perfis/darPerfil'
import { AplicarPerfil, AprovarRotas } from './correcoes'
import { agruparPendencias, type GrupoDePendencia } from './pendencias'
import type { Central } from './useCentral'

/**
 * Ties a pendency code to the window that corrects it. codigo must match the one agruparPendencias
 * gives the group, or the button never appears. Both windows take the same props, so they can be
 * rendered without knowing which one is open.
 */
const CORRECOES = [
  { codigo: 'rota-a-aprovar', rotulo: 'Aprovar as rotas novas', Janela: AprovarRotas },
  { codigo: 'sem-perfil', rotulo: 'Aplicar um perfil', Janela: AplicarPerfil },
] as const

/**
 * With 15 people in a group, 12 names show and the last button reads "e mais 3".
 */
const NOMES_A_VISTA = 12

function Grupo({ grupo, aoAbrir }: { grupo: GrupoDePendencia; aoAbrir: (id: string) => void }) {
  // Goes one way: once opened the list stays whole, and the button disappears because nobody is
  // left to reveal.
  const [todos, setTodos] = useState(false)
  const { titulo, explicacao, pessoas, postos } = grupo
  const aVista = todos ? pessoas : pessoas.slice(0, NOMES_A_VISTA)
  return (
    <li className="py-2 text-sm">
      <b>
        {titulo} ({pessoas.length})
      </b>{' '}
      {explicacao}
      {postos.length > 0 && <p>Postos: {postos.map(({ nome }) => nome).join(', ')}.</p>}
      <div className="mt-1 flex flex-wrap gap-x-3 gap-y-1 text-xs">
        {aVista.map(({ id, nome, detalhe }) => (
          <button key={id} type="button" title={detalhe} className="underline" onClick={() => aoAbrir(id)}>
            {nome}
          </button>
        ))}
        {aVista.length < pessoas.length && (
          <button type="button" className="font-semibold" onClick={() => setTodos(true)}>
            e mais {pessoas.length - aVista.length}
          </button>
        )}
      </div>
    </li>
  )
}

interface Props {
  central: Central
  beneficio: Beneficio
  aoAbrir: (id: string) => void
}

export function PainelDePendencias({ central, beneficio, aoAbrir }: Props) {
  const { ator } = useAuth()
  const linhas = central.linhas[beneficio]
  const grupos = useMemo(() => agruparPendencias(linhas, beneficio), [linhas, beneficio])
  // Keeps the correction, not its people, so the window stays mounted even if its group empties
  // while records are being saved.
  const [aberta, setAberta] = useState<(typeof CORRECOES)[number] | null>(null)
  const grupoDe = (qual: string) => grupos.find(({ codigo }) => codigo === qual)
  // A correction needs both a group with its code and an actor allowed to assign profiles; the
  // same permission covers approving routes.
  const correcoes = CORRECOES.filter(({ codigo }) => grupoDe(codigo) && podeDarPerfil(ator))
  // Swaps the ids in a group for employee records. An id with no record is dropped by the flatMap,
  // and a group that no longer exists gives an empty list.
  function fichasDe(codigo: string) {
    const fichas = mapaPorId(central.base.funcionarios)
    return grupoDe(codigo)?.pessoas.flatMap(({ id }) => fichas.get(id) ?? []) ?? []
  }
  return (
    <>
      {grupos.length > 0 && (
        <AlertaRecolhivel
          titulo={`${pluralizar(linhas.filter(({ pendencias }) => pendencias.length).length, 'pessoa', 'pessoas')} com pendência`}
          acoes={
            correcoes.length > 0 &&
            correcoes.map(correcao => (
              <Botao key={correcao.codigo} variante="secundario" onClick={() => setAberta(correcao)}>
                {correcao.rotulo}
              </Botao>
            ))
          }
        >
          <ul className="divide-y divide-amber-200">
            {grupos.map(grupo => (
              <Grupo key={grupo.codigo} grupo={grupo} aoAbrir={aoAbrir} />
            ))}
          </ul>
        </AlertaRecolhivel>
      )}
      {aberta && <aberta.Janela fichas={fichasDe(aberta.codigo)} mes={central} aoFechar={() => setAberta(null)} />}
    </>
  )
}
