/*
 * Shows the implementation roadmap by phase, with the overall progress and one markable row for
 * each step. What is done lives in a single document, read here with useDoc and written by each
 * row on its own. A row sends only its own step's key, and the list then follows what the document
 * says. Which step is open is local state and is not saved.
 */
import { apagarCampo } from '@nuvem/cliente/banco'
import { ClipboardList } from 'lucide-react'
import { type ComponentProps, useState } from 'react'
import { setItem } from '@/data/gravacao/itens'
import { estadoDasLeituras } from '@/data/leituras/estado'
import { useDoc } from '@/data/leituras/ganchos'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { useGravacao } from '@/data/ui/avisos/useGravacao'
import { Botao } from '@/data/ui/pagina/Botao'
import { Esqueleto } from '@/data/ui/pagina/Esqueleto'
import { useAuth } from '@/sessao/contexto'
import type { ProgressoDasAulas } from '../aulas/progressoDasAulas'
import { type Aula, DOCUMENTO_DO_ROTEIRO, type EtapaFeita, type FaseDoRoteiro, type RoteiroGuardado } from '../tipos'
import { BarraDeProgresso } from './BarraDeProgresso'
import { ItemDoRoteiro } from './ItemDoRoteiro'

/** Cada etapa grava por si: quem marca três seguidas não espera uma pela outra. */
function EtapaQueSeMarca(props: Omit<ComponentProps<typeof ItemDoRoteiro>, 'gravando' | 'marcar'>) {
  // The hook is called in each row, so gravando locks the button of this step and leaves the
  // others free.
  const { profile, user } = useAuth()
  const { gravar, gravando } = useGravacao()
  function marcar(feita: boolean) {
    // The `||` also skips an empty name, which `??` would keep.
    const quem: EtapaFeita = {
      porNome: profile?.nome || user?.email || 'Equipe da plataforma',
      em: new Date().toISOString(),
    }
    void gravar(async () => {
      // The patch carries a single key inside feitas, so two steps marked in quick succession do
      // not erase each other. Unmarking removes the key instead of storing false, so a key that is
      // present means done.
      await setItem('config', DOCUMENTO_DO_ROTEIRO, { feitas: { [props.etapa.id]: feita ? quem : apagarCampo() } })
      return ''
    }, 'marcar a etapa')
  }
  return <ItemDoRoteiro {...props} gravando={gravando} marcar={marcar} />
}

interface PropsDoRoteiro {
  fases: readonly FaseDoRoteiro[]
  aulas: readonly Aula[]
  progresso: ProgressoDasAulas
  empresa: string
  abrirArtigo: (id: string) => void
  verOQuePedir: () => void
}

export function RoteiroDeImplantacao(props: PropsDoRoteiro) {
  const { fases, aulas, progresso, empresa, abrirArtigo, verOQuePedir } = props
  const roteiro = useDoc<RoteiroGuardado>('config', DOCUMENTO_DO_ROTEIRO)
  // Holds the id of one step, so opening another closes the current one, and clicking the open one
  // closes it.
  const [aberta, setAberta] = useState('')
  const { carregando, erro } = estadoDasLeituras(roteiro)
  // Checked before loading, so that an error is not hidden behind the skeleton.
  if (erro) return <Aviso gravidade="impede">{erro}</Aviso>
  if (carregando) return <Esqueleto linhas={6} altura="h-14" />

  // The flat list gives the step numbers, which run on from one phase to the next: after a phase
  // of three steps, the following one starts at 4. indexOf finds them because these are the same
  // objects that fases holds.
  const etapas = fases.flatMap(fase => fase.etapas)
  // Until someone marks the first step there may be no document, which counts as nothing done.
  const feitas = roteiro.data?.feitas ?? {}
  // Counts the steps of fases rather than the saved keys, so a key that matches no current step
  // does not inflate the total.
  const quantas = etapas.filter(({ id }) => feitas[id]).length
  // With 3 of 8 steps done, 37.5 is rounded to 38.
  const pct = Math.round((quantas / etapas.length) * 100)

  return (
    <div className="flex max-w-3xl flex-col gap-5">
      <header className="flex flex-wrap items-start justify-between gap-3">
        <div>
          <h2 className="text-xl font-semibold text-slate-900">Roteiro de implantação</h2>
          <p className="text-slate-600">
            O que preparar para a empresa trabalhar aqui, na ordem certa. {quantas} de {etapas.length} etapas feitas.
          </p>
        </div>
        <Botao variante="secundario" icone={<ClipboardList aria-hidden size={16} />} onClick={verOQuePedir}>
          O que pedir ao cliente
        </Botao>
      </header>
      <BarraDeProgresso rotulo={`Implantação: ${pct}% feita`} pct={pct} />
      {fases.map(({ titulo, etapas: daFase }) => (
        <section key={titulo} className="flex flex-col gap-2">
          <h3 className="font-semibold text-slate-900">{titulo}</h3>
          <ol className="flex flex-col gap-2">
            {daFase.map(etapa => (
              <EtapaQueSeMarca
                key={etapa.id}
                etapa={etapa}
                numero={etapas.indexOf(etapa) + 1}
                feita={feitas[etapa.id]}
                aberta={aberta === etapa.id}
                alternar={() => setAberta(aberta === etapa.id ? '' : etapa.id)}
                abrirArtigo={abrirArtigo}
                aula={aulas.find(({ id }) => id === etapa.aula)}
                progresso={progresso}
                empresa={empresa}
              />
            ))}
          </ol>
        </section>
      ))}
    </div>
  )
}
