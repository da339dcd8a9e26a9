/*
 * Main screen of the rounds: a row of tabs, the view of the chosen tab, and the round editor on
 * top when something is being edited. Views are mounted only while their tab is active, so
 * switching tabs drops their local state and stops their readings. The editor sits outside the
 * tabs and is shared by the new-round button and the list.
 */
import { Plus } from 'lucide-react'
import { useState } from 'react'
import { Segmentos } from '@/data/ui/listas/Segmentos'
import { useVistaDaTela } from '@/data/ui/listas/useFiltrosDaTela'
import { Botao } from '@/data/ui/pagina/Botao'
import { Pagina, TituloDaPagina } from '@/data/ui/pagina/Pagina'
import { useAuth } from '@/sessao/contexto'
import { atorPode } from '@/sessao/permissoes/ator'
import { AderenciaDasRondas } from '../baseamento/AderenciaDasRondas'
import { EditorDaRonda } from '../programar/EditorDaRonda'
import { ListaDeRondas } from '../programar/ListaDeRondas'
import type { Ronda } from '../tipos'
import { NoiteDasRondas } from './NoiteDasRondas'
import { RondasEmAndamento } from './RondasEmAndamento'
import { RondasFeitas } from './RondasFeitas'

/**
 * The keys are the values compared with aba below, so a new tab needs an entry here and a matching
 * line in the JSX.
 */
const ABAS = { noite: 'Dia a dia', agora: 'Agora', feitas: 'Feitas', aderencia: 'Aderência', rondas: 'Rondas' }

export function RondasPage() {
  const { ator } = useAuth()
  const [aba, mudarAba] = useVistaDaTela('aba', ABAS)
  // Three states: null keeps the editor closed, { ronda: null } opens it for a new round, and {
  // ronda } opens it on an existing one. The wrapping object is what separates "closed" from
  // "new".
  const [emEdicao, setEmEdicao] = useState<{ ronda: Ronda | null } | null>(null)
  return (
    <Pagina>
      <TituloDaPagina
        acoes={
          ator &&
          atorPode(ator, 'inserir') && (
            <Botao icone={<Plus aria-hidden size={16} />} onClick={() => setEmEdicao({ ronda: null })}>
              Nova ronda
            </Botao>
          )
        }
      />
      <Segmentos rotulo="O que ver" valor={aba} opcoes={ABAS} aoMudar={mudarAba} />
      {aba === 'noite' && <NoiteDasRondas />}
      {aba === 'agora' && <RondasEmAndamento />}
      {aba === 'feitas' && <RondasFeitas />}
      {aba === 'aderencia' && <AderenciaDasRondas />}
      {aba === 'rondas' && <ListaDeRondas aoEditar={ronda => setEmEdicao({ ronda })} />}
      {emEdicao && <EditorDaRonda {...emEdicao} aoFechar={() => setEmEdicao(null)} />}
    </Pagina>
  )
}
