/*
 * Switches between three views of the checklists: filling one in, a placeholder while the
 * requested one cannot be shown, and the tabbed page. The id in aberto picks the model to fill in,
 * which is looked up in the live collection and backed by two local copies, concluido and emMaos.
 * Those copies keep the filling screen in place when the address moves on or the model disappears.
 * Permissions decide which tabs exist and whether the button for a new checklist is shown.
 */
import { Plus } from 'lucide-react'
import { useState } from 'react'
import { porQueNaoAparece } from '@/data/leituras/estado'
import { useCollection } from '@/data/leituras/ganchos'
import { Segmentos } from '@/data/ui/listas/Segmentos'
import { useVistaDaTela } from '@/data/ui/listas/useFiltrosDaTela'
import { Botao } from '@/data/ui/pagina/Botao'
import { Esqueleto } from '@/data/ui/pagina/Esqueleto'
import { Pagina, TituloDaPagina } from '@/data/ui/pagina/Pagina'
import { Vazio } from '@/data/ui/pagina/Vazio'
import { useAuth } from '@/sessao/contexto'
import { atorPode } from '@/sessao/permissoes/ator'
import { useRegistroAberto } from '@/shell/inicio/useRegistroAberto'
import type { ModeloChecklist } from './checklistMotor'
import { ListaDeCorrecoes } from './correcoes/ListaDeCorrecoes'
import { ParaResolver } from './correcoes/ParaResolver'
import { cuidaDosChecklists } from './direitos'
import { EditorDoModelo } from './modelos/EditorDoModelo'
import { ListaDeModelos } from './modelos/ListaDeModelos'
import { ListaDeRegistros } from './registros/ListaDeRegistros'
import { RegistroAberto } from './registros/RegistroAberto'
import { PreencherRotina } from './rotina/PreencherRotina'
import { RotinaDeHoje } from './rotina/RotinaDeHoje'

const ABAS = [
  { valor: 'hoje', rotulo: 'Hoje' },
  { valor: 'registros', rotulo: 'Feitos' },
  { valor: 'correcoes', rotulo: 'Correções' },
  { valor: 'modelos', rotulo: 'Modelos' },
] as const

export function ChecklistsPage() {
  const { ator } = useAuth()
  const central = !!ator && cuidaDosChecklists(ator)
  const cria = !!ator && atorPode(ator, 'inserir')
  // Modelos appears for those who may insert or who look after the checklists, Correções for the
  // latter only; the other two tabs are there for everyone.
  const abas = ABAS.filter(({ valor }) => (valor === 'modelos' ? cria || central : valor !== 'correcoes' || central))
  const [aba, mudarAba] = useVistaDaTela('aba', abas)
  const [registro, setRegistro] = useState('')
  const [novo, setNovo] = useState(false)
  const { aberto, abrir, voltar, terminar } = useRegistroAberto('preencher')
  const { data: modelos, carregando, erro } = useCollection('checklists')
  // O resultado fica à vista, mas o endereço já é o da lista: recarregar não abre outro em branco.
  const [concluido, setConcluido] = useState<ModeloChecklist | null>(null)

  // Apagado a meio do preenchimento, o modelo continua com quem o tem aberto.
  const [emMaos, setEmMaos] = useState<ModeloChecklist | null>(null)
  const achado = modelos.find(({ id }) => id === aberto)
  // Setting state during render makes React render again at once with the new copy. The comparison
  // ends the cycle: on the next pass achado and emMaos are the same object.
  if (achado && achado !== emMaos) setEmMaos(achado)
  // The finished model wins, then the live one, then the kept copy. That copy counts only while
  // its id is still the one requested, so a model opened earlier does not come back under another
  // id.
  const modelo = concluido ?? achado ?? (emMaos?.id === aberto ? emMaos : null)
  if (modelo)
    return (
      <PreencherRotina
        key={modelo.id}
        modelo={modelo}
        aoConcluir={() => {
          // Stored along with terminar so that modelo still has a value once aberto no longer
          // points to it; without this the result would give way to the list.
          setConcluido(modelo)
          void terminar()
        }}
        aoSair={() => (concluido ? setConcluido(null) : voltar())}
      />
    )
  // Reached when an id is requested and no model is at hand: either the collection is still
  // loading, or it is absent or failed to load, and the reason is shown with a way back.
  if (aberto)
    return (
      <Pagina>
        {carregando ? (
          <Esqueleto linhas={6} altura="h-16" />
        ) : (
          <Vazio titulo={porQueNaoAparece({ erro }, 'este checklist')} acao={<Botao onClick={voltar}>Voltar</Botao>} />
        )}
      </Pagina>
    )

  // The record and the editor sit outside the tab conditions, so they open over whichever tab is
  // active. An empty registro means that none is open.
  return (
    <Pagina>
      <TituloDaPagina
        acoes={
          cria && (
            <Botao icone={<Plus aria-hidden size={16} />} onClick={() => setNovo(true)}>
              Novo checklist
            </Botao>
          )
        }
      />
      <Segmentos rotulo="O que ver" valor={aba} opcoes={abas} aoMudar={mudarAba} />
      {aba === 'hoje' && (
        <>
          <ParaResolver />
          <RotinaDeHoje aoComecar={({ id }) => abrir(id)} />
        </>
      )}
      {aba === 'registros' && <ListaDeRegistros aoAbrir={setRegistro} />}
      {aba === 'correcoes' && <ListaDeCorrecoes />}
      {aba === 'modelos' && <ListaDeModelos />}
      {registro && <RegistroAberto id={registro} aoFechar={() => setRegistro('')} />}
      {novo && <EditorDoModelo modelo={null} aoFechar={() => setNovo(false)} />}
    </Pagina>
  )
}
