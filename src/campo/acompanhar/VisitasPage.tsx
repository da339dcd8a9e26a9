/*
 * Switches between today's routes, the visits of a period and the list of planned routes, and
 * swaps all of that for a single execution while one is open. Opening goes through the id from
 * useRegistroAberto; editing goes through local state that mounts the editor over whichever tab is
 * showing.
 */
import { Plus } from 'lucide-react'
import { useState } from 'react'
import { hoje } from '@/data/calendario/fuso'
import { Segmentos } from '@/data/ui/listas/Segmentos'
import { useVistaDaTela } from '@/data/ui/listas/useFiltrosDaTela'
import { Botao } from '@/data/ui/pagina/Botao'
import { Pagina, TituloDaPagina } from '@/data/ui/pagina/Pagina'
import { useAuth } from '@/sessao/contexto'
import { atorPode } from '@/sessao/permissoes/ator'
import { useRegistroAberto } from '@/shell/inicio/useRegistroAberto'
import type { RotaDeVisita } from '../visitar/tipos'
import { RotasDeHoje } from './hoje/RotasDeHoje'
import { VisitasDoPeriodo } from './periodo/VisitasDoPeriodo'
import { RotaAberta } from './rota/RotaAberta'
import { EditorDaRota } from './rotas/EditorDaRota'
import { copiaDaRota, type FormularioDaRota, formularioDaRota, rotaEmBranco, seguinteA } from './rotas/formularioDaRota'
import { ListaDeRotas } from './rotas/ListaDeRotas'

const ABAS = { hoje: 'Hoje', periodo: 'Período', planejar: 'Rotas' }

interface EmEdicao {
  /**
   * Null for a new route, whether blank, copied or following the last one saved; only editing an
   * existing route carries its id.
   */
  id: string | null
  inicial: FormularioDaRota
}

export function VisitasPage() {
  const { ator } = useAuth()
  const [aba, mudarAba] = useVistaDaTela('aba', ABAS)
  const { aberto, abrir, voltar } = useRegistroAberto('execucao')
  const [emEdicao, setEmEdicao] = useState<EmEdicao | null>(null)
  // Lives only as long as this page is mounted. After one save, "Nova rota" starts from seguinteA
  // of that form instead of a blank one.
  const [ultima, setUltima] = useState<FormularioDaRota | null>(null)

  // Has to stay below the hooks, which must run in the same order on every render. The key
  // remounts RotaAberta when the id changes, so no local state passes from one execution to the
  // next.
  if (aberto)
    return (
      <Pagina>
        <RotaAberta key={aberto} id={aberto} aoVoltar={voltar} />
      </Pagina>
    )

  const editar = (rota: RotaDeVisita) => {
    // Both tabs call this, so the permission is checked here once; without it the click does
    // nothing.
    if (ator && atorPode(ator, 'editar')) setEmEdicao({ id: rota.id, inicial: formularioDaRota(rota) })
  }

  function aoSalvar(form: FormularioDaRota) {
    setUltima(form)
    setEmEdicao(null)
    mudarAba('hoje')
  }

  return (
    <Pagina>
      <TituloDaPagina
        acoes={
          ator &&
          atorPode(ator, 'inserir') && (
            <Botao
              icone={<Plus aria-hidden size={16} />}
              onClick={() =>
                setEmEdicao({ id: null, inicial: ultima ? seguinteA(ultima, hoje()) : rotaEmBranco(hoje()) })
              }
            >
              Nova rota
            </Botao>
          )
        }
      />
      <Segmentos rotulo="O que ver" valor={aba} opcoes={ABAS} aoMudar={mudarAba} />
      {aba === 'hoje' && <RotasDeHoje aoAbrir={abrir} aoPlanejar={editar} />}
      {aba === 'periodo' && <VisitasDoPeriodo aoAbrir={abrir} />}
      {aba === 'planejar' && (
        <ListaDeRotas
          aoEditar={editar}
          aoCopiar={rota => setEmEdicao({ id: null, inicial: copiaDaRota(rota, hoje()) })}
        />
      )}
      {emEdicao && <EditorDaRota {...emEdicao} aoSalvar={aoSalvar} aoFechar={() => setEmEdicao(null)} />}
    </Pagina>
  )
}
