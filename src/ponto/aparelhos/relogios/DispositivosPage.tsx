/*
 * Brings together the devices, their health records and the places they serve, and splits them
 * over three tabs: list, situation and appearance. The list covers every device read, while the
 * other two tabs receive just the ones that `ehRelogioDePonto` accepts. Creating and editing
 * happen in windows over the page, driven by `criando` and `abertoId`; a finished creation leads
 * straight into the editor. The appearance panel stays mounted while hidden, so its state survives
 * a change of tab.
 */
import { Plus } from 'lucide-react'
import { Activity, useMemo, useState } from 'react'
import { useAgora } from '@/data/calendario/useAgora'
import { mapaPorId } from '@/data/empresa/mapaPorId'
import { useCollection } from '@/data/leituras/ganchos'
import { compararTexto } from '@/data/texto/basico'
import { ErroComTentar } from '@/data/ui/formulario/ErroComTentar'
import { textoCasa } from '@/data/ui/listas/busca'
import { CaixaDeBusca } from '@/data/ui/listas/CaixaDeBusca'
import { Segmentos } from '@/data/ui/listas/Segmentos'
import { useFiltrosDaTela, useVistaDaTela } from '@/data/ui/listas/useFiltrosDaTela'
import { Botao } from '@/data/ui/pagina/Botao'
import { Esqueleto } from '@/data/ui/pagina/Esqueleto'
import { Pagina, Painel, TituloDaPagina } from '@/data/ui/pagina/Pagina'
import { Vazio } from '@/data/ui/pagina/Vazio'
import { useAuth } from '@/sessao/contexto'
import { mensagemDeErro } from '@/sessao/erros/frases'
import { atorPode } from '@/sessao/permissoes/ator'
import { ehDaCentralDeAparelhos } from '@/shell/aparelho/central'
import { PainelDasAparencias } from '../../aparencia/editor/PainelDasAparencias'
import { ehRelogioDePonto } from '../dispositivo'
import { PainelDaSaude } from '../saude/PainelDaSaude'
import { useLugares } from '../useLugares'
import { EditorDoRelogio } from './EditorDoRelogio'
import { ListaDeRelogios } from './ListaDeRelogios'
import { NovoRelogio } from './NovoRelogio'

const ABAS = [
  { valor: 'relogios', rotulo: 'Relógios' },
  { valor: 'situacao', rotulo: 'Situação' },
  { valor: 'aparencia', rotulo: 'Aparência' },
] as const

export function DispositivosPage() {
  const { ator } = useAuth()
  // Three conditions must hold: there is an actor, it belongs to the device central, and it has
  // the permission for the action. Before the actor is known the answer is false, so the buttons
  // stay hidden.
  const pode = (acao: string) => !!ator && ehDaCentralDeAparelhos(ator) && atorPode(ator, acao)
  const { data, carregando, erro, semAcesso } = useCollection('dispositivos')
  const saude = useCollection('relogios_saude')
  const lugares = useLugares()
  const agora = useAgora()
  const [aba, setAba] = useVistaDaTela('aba', ABAS)
  const [{ busca }, filtrar] = useFiltrosDaTela({ busca: '' })
  const [criando, setCriando] = useState(false)
  // Holds the id and not the record, so the open editor receives the current record on each render
  // instead of a copy from the moment of the click.
  const [abertoId, setAbertoId] = useState<string | null>(null)

  // `toSorted` returns a new array and leaves the one from the hook untouched; sorting that one in
  // place would alter data this component does not own.
  const dispositivos = useMemo(() => data.toSorted((a, b) => compararTexto(a.nome, b.nome)), [data])
  const saudes = useMemo(() => mapaPorId(saude.data), [saude.data])
  // This feeds the situation and appearance panels, and its length decides whether the situation
  // tab is offered: with no such clock the tab has nothing to show.
  const relogios = dispositivos.filter(ehRelogioDePonto)
  // The client is searched by name, though the record stores an id, so the id is resolved first. A
  // device without a client is looked up under the empty string and can still be found by name or
  // ID.
  const achados = dispositivos.filter(({ nome, deviceId, clienteId }) =>
    textoCasa(busca, nome, deviceId, lugares.clientes.get(clienteId ?? '')?.nome),
  )
  // An id that is not in the collection gives undefined and no window. That covers a clock just
  // created whose record has not arrived yet, and closes the editor if the record disappears. The
  // editor is keyed by id, so another device starts with fresh form state.
  const aberto = dispositivos.find(({ id }) => id === abertoId)
  // The access message takes precedence over a read error. Failures in the health records do not
  // count here: they reach the situation panel as `semLeitura`, and the list still opens.
  const falha = semAcesso ?? (erro && mensagemDeErro(erro, 'ler os relógios'))

  // The creation window closes before the editor opens, where the pairing card with the new ID and
  // code is shown.
  function mostrarCriado(id: string) {
    setCriando(false)
    setAbertoId(id)
  }

  // The order matters: an empty array while loading or after a failure must not be read as "no
  // clocks yet". The last test looks at `dispositivos` and not `achados`, so a search without
  // matches keeps the table, with its own message and a way to clear the search.
  function lista() {
    if (carregando) return <Esqueleto linhas={6} altura="h-12" />
    if (falha) return <ErroComTentar mensagem={falha} />
    if (dispositivos.length)
      return (
        <ListaDeRelogios
          relogios={achados}
          saudes={saudes}
          lugares={lugares}
          agora={agora}
          aoEditar={setAbertoId}
          aoLimpar={() => filtrar({ busca: '' })}
        />
      )
    return (
      <Painel>
        <Vazio
          titulo="Nenhum relógio ainda"
          dica="Crie o relógio aqui e digite o ID e o código dele no tablet do posto."
        />
      </Painel>
    )
  }

  return (
    <Pagina>
      <TituloDaPagina
        titulo="Dispositivos de Ponto"
        subtitulo="Os tablets em que se bate o ponto: onde ficam, como estão e que cara têm."
        acoes={
          pode('inserir') && (
            <Botao icone={<Plus aria-hidden size={16} />} onClick={() => setCriando(true)}>
              Novo relógio
            </Botao>
          )
        }
      />
      <div className="flex flex-wrap items-center justify-between gap-3">
        <Segmentos
          rotulo="O que ver"
          valor={aba}
          aoMudar={setAba}
          opcoes={ABAS.filter(({ valor }) => valor !== 'situacao' || relogios.length)}
        />
        {aba === 'relogios' && (
          <CaixaDeBusca
            valor={busca}
            aoMudar={texto => filtrar({ busca: texto })}
            placeholder="Nome, ID ou cliente…"
            className="w-full sm:w-72"
          />
        )}
      </div>
      {aba === 'relogios' && lista()}
      {aba === 'situacao' && (
        <PainelDaSaude
          relogios={relogios}
          saudes={saudes}
          semLeitura={!!(saude.erro || saude.semAcesso)}
          agora={agora}
        />
      )}
      <Activity mode={aba === 'aparencia' ? 'visible' : 'hidden'}>
        <PainelDasAparencias relogios={relogios} podeEditar={pode('editar')} />
      </Activity>
      {criando && <NovoRelogio lugares={lugares} aoCriar={mostrarCriado} aoFechar={() => setCriando(false)} />}
      {aberto && (
        <EditorDoRelogio
          key={aberto.id}
          relogio={aberto}
          lugares={lugares}
          podeEditar={pode('editar')}
          aoFechar={() => setAbertoId(null)}
        />
      )}
    </Pagina>
  )
}
