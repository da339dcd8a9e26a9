/*
 * Joins live positions, attention alerts and one person's route on a single screen. Positions are
 * read once and filtered, and that same list feeds the map, the team list and the watch hook,
 * whose result becomes the alerts. A choice made on the map, in either list or by closing the
 * panel passes through one function, which keeps the chosen uid and the loaded route in step. The
 * route is held here because both the map and the panel need it.
 */
import { useMemo } from 'react'
import { partesNoFuso } from '@/data/calendario/fuso'
import { useAgora } from '@/data/calendario/useAgora'
import { useCollection } from '@/data/leituras/ganchos'
import { ErroComTentar } from '@/data/ui/formulario/ErroComTentar'
import { Segmentos } from '@/data/ui/listas/Segmentos'
import { useFiltrosDaTela, useVistaDaTela } from '@/data/ui/listas/useFiltrosDaTela'
import { Esqueleto } from '@/data/ui/pagina/Esqueleto'
import { Pagina, TituloDaPagina } from '@/data/ui/pagina/Pagina'
import { mensagemDeErro } from '@/sessao/erros/frases'
import { listaDeAtencao } from './atencao'
import { ListaDaEquipe } from './ListaDaEquipe'
import { ListaDeAtencao } from './ListaDeAtencao'
import { MapaDaEquipe } from './mapa/MapaDaEquipe'
import { PainelDaPessoa } from './PainelDaPessoa'
import { useOQueSeVigia } from './useOQueSeVigia'
import { useTrajeto } from './useTrajeto'

/**
 * The literal types kept by `as const` let `quantos[valor]` compile further down, so a new view
 * also needs its own entry in `quantos`.
 */
const VISTAS = [
  { valor: 'atencao', rotulo: 'Atenção' },
  { valor: 'equipe', rotulo: 'Equipe' },
] as const

export function EquipeMapaPage() {
  const agora = useAgora()
  const { data: localizacoes, carregando: lendo, erro: falha } = useCollection('equipe_localizacoes')
  // Number.isFinite does not coerce, so a record whose lat is missing, null or NaN drops out of
  // the map, the team list and the count alike. The memo keeps the same array while the readings
  // are unchanged, even when the clock causes a render.
  const posicoes = useMemo(() => localizacoes.filter(({ lat }) => Number.isFinite(lat)), [localizacoes])
  const { vigiado, carregando, erro } = useOQueSeVigia(partesNoFuso(agora).dataISO, posicoes)
  const [vista, mudarVista] = useVistaDaTela('vista', VISTAS)
  const [{ pessoa }, mudar] = useFiltrosDaTela({ pessoa: '' })
  const { trajeto, buscar, esquecer } = useTrajeto()

  // Stays undefined when the chosen uid has no position in the filtered list, and then no panel
  // opens.
  const escolhida = posicoes.find(({ uid }) => uid === pessoa)
  const atencao = listaDeAtencao(vigiado, agora)
  // Sem as rondas feitas, todas pareceriam perdidas.
  const quantos = { atencao: carregando || erro ? '…' : atencao.length, equipe: posicoes.length }
  function escolher(uid: string) {
    // Choosing the same person again keeps the loaded route. Going from one uid to another drops
    // it first, so the map does not go on drawing the previous person's path.
    if (uid !== pessoa) esquecer()
    mudar({ pessoa: uid })
  }

  return (
    <Pagina>
      <TituloDaPagina />
      {falha && <ErroComTentar mensagem={mensagemDeErro(falha, 'ler as posições da equipe')} />}
      <div className="grid items-start gap-4 xl:grid-cols-[minmax(0,1fr)_25rem]">
        <div className="min-w-0 xl:sticky xl:top-4">
          <MapaDaEquipe
            posicoes={posicoes}
            baterias={vigiado.baterias}
            agora={agora}
            escolhida={pessoa}
            aoEscolher={escolher}
            trajeto={trajeto}
          />
        </div>
        <div className="flex min-w-0 flex-col gap-3">
          {escolhida && (
            <PainelDaPessoa
              key={escolhida.uid}
              posicao={escolhida}
              agora={agora}
              trajeto={trajeto}
              buscarTrajeto={buscar}
              aoFechar={() => escolher('')}
            />
          )}
          <Segmentos
            rotulo="O que ver"
            valor={vista}
            opcoes={VISTAS.map(({ valor, rotulo }) => ({ id: valor, nome: `${rotulo} (${quantos[valor]})` }))}
            aoMudar={mudarVista}
          />
          {vista === 'equipe' &&
            (lendo ? (
              <Esqueleto linhas={6} altura="h-10" />
            ) : (
              <ListaDaEquipe posicoes={posicoes} agora={agora} escolhida={pessoa} aoEscolher={escolher} />
            ))}
          {vista === 'atencao' && erro && <ErroComTentar mensagem={mensagemDeErro(erro, 'ler o que pede atenção')} />}
          {vista === 'atencao' &&
            !erro &&
            (carregando ? (
              <Esqueleto linhas={6} altura="h-12" />
            ) : (
              <ListaDeAtencao itens={atencao} aoEscolher={escolher} />
            ))}
        </div>
      </div>
    </Pagina>
  )
}
