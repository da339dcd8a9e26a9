import { apagarCampo } from '@nuvem/cliente/banco'
import { ClipboardList } from 'lucide-react'
import { useState } from 'react'
import { setItem } from '@/data/gravacao/itens'
import { useDoc } from '@/data/leituras/ganchos'
import { useGravacao } from '@/data/ui/avisos/useGravacao'
import { Botao } from '@/data/ui/pagina/Botao'
import { useAuth } from '@/sessao/contexto'
import type { ProgressoDasAulas } from '../aulas/progressoDasAulas'
import { type Aula, DOCUMENTO_DO_ROTEIRO, type EtapaFeita, type FaseDoRoteiro } from '../tipos'
import { BarraDeProgresso } from './BarraDeProgresso'
import { ItemDoRoteiro } from './ItemDoRoteiro'

interface RoteiroGuardado {
  id: string
  feitas?: Record<string, EtapaFeita | undefined>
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
  const { profile, user } = useAuth()
  const { data } = useDoc<RoteiroGuardado>('config', DOCUMENTO_DO_ROTEIRO)
  const { gravar, gravando } = useGravacao()
  const [aberta, setAberta] = useState('')
  const [marcada, setMarcada] = useState('')

  const etapas = fases.flatMap(fase => fase.etapas)
  const feitas = data?.feitas ?? {}
  const quantas = etapas.filter(({ id }) => feitas[id]).length
  const pct = Math.round((quantas / etapas.length) * 100)

  function marcar(id: string, feita: boolean) {
    setMarcada(id)
    const quem: EtapaFeita = {
      porNome: profile?.nome || user?.email || 'Equipe da plataforma',
      em: new Date().toISOString(),
    }
    void gravar(async () => {
      await setItem('config', DOCUMENTO_DO_ROTEIRO, { feitas: { [id]: feita ? quem : apagarCampo() } })
      return ''
    }, 'marcar a etapa')
  }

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
              <ItemDoRoteiro
                key={etapa.id}
                etapa={etapa}
                numero={etapas.indexOf(etapa) + 1}
                feita={feitas[etapa.id]}
                aberta={aberta === etapa.id}
                alternar={() => setAberta(aberta === etapa.id ? '' : etapa.id)}
                gravando={gravando && marcada === etapa.id}
                marcar={feita => marcar(etapa.id, feita)}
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
