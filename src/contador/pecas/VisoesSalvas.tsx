/*
 * Lets an accountant save the current filters of a list under a name, apply them again, share them
 * and delete them. Two live sources feed one list: the user's own views and those shared in the
 * same organisation. Choosing a view passes its filters to `mudar`, the same callback the filter
 * bar uses. Saving and deleting both go through useAcaoDaCentral, so they share one busy state and
 * one error.
 */
import { apagarDocumento, gravarDocumento, horaDoServidor, limitar, onde } from '@nuvem/cliente/banco'
import { useContext, useState } from 'react'
import { docDoAmbiente, novoDocumento } from '@/data/leituras/referencias'
import { CampoForm } from '@/data/ui/formulario/CampoForm'
import { CampoTexto } from '@/data/ui/formulario/CampoTexto'
import { BotaoRemover, LinhaDeMarcar } from '@/data/ui/formulario/linhas'
import { Botao } from '@/data/ui/pagina/Botao'
import { useAuth } from '@/sessao/contexto'
import { ContextoDaArea } from '../entrar/area'
import { AvisoDaCentral, useAcaoDaCentral } from './acoes'
import { type Filtros, filtrosEmUso } from './filtros'
import { useLeituraDaCentral } from './leituras'

const VISOES = 'contabil_visoes'

export interface VisaoSalva {
  id: string
  donoUid: string
  nome: string
  tela: string
  filtros: Filtros
  compartilhada: boolean
  /** Posto pelo servidor: o dono, ou todos. */
  visivelPara?: string
}

interface Props {
  tela: string
  filtros: Filtros
  mudar: (filtros: Filtros) => void
}

/**
 * The check sits in a component of its own because hooks can't be called conditionally:
 * VisoesDoContador starts its reads only once both ids exist. The context is read with ?. so that
 * outside the area, or without a user, the section is left out.
 */
export function VisoesSalvas(props: Props) {
  const orgId = useContext(ContextoDaArea)?.orgId
  const uid = useAuth().ator?.uid
  return orgId && uid ? <VisoesDoContador {...props} orgId={orgId} uid={uid} /> : null
}

function VisoesDoContador({ tela, filtros, mudar, orgId, uid }: Props & { orgId: string; uid: string }) {
  // The limit goes into each query separately, so up to 50 own views and 50 shared ones can
  // arrive.
  const destaTela = [onde('tela', '==', tela), limitar(50)]
  const leitura = [orgId, VISOES, 'ler as suas visões'] as const
  const minhas = useLeituraDaCentral<VisaoSalva>(...leitura, onde('donoUid', '==', uid), ...destaTela)
  const deTodos = useLeituraDaCentral<VisaoSalva>(...leitura, onde('compartilhada', '==', true), ...destaTela)
  // A view of the user's own that is shared matches both queries; dropping it from the second
  // keeps it from being listed twice and from repeating a React key.
  const visoes = [...minhas.dados, ...deTodos.dados.filter(({ donoUid }) => donoUid !== uid)]
  const [nome, setNome] = useState('')
  const [compartilhada, setCompartilhada] = useState(false)
  const { indo, erro, rodar } = useAcaoDaCentral()
  // The reduced set is used both to decide whether there is something to save and as the content
  // that gets saved.
  const emUso = filtrosEmUso(filtros)
  const semFiltros = Object.keys(emUso).length === 0

  async function salvar() {
    // The name is trimmed before it is cut to 80 characters, the same limit as the field, so outer
    // spaces don't use up the length.
    const visao = { donoUid: uid, nome: nome.trim().slice(0, 80), tela, filtros: emUso, compartilhada }
    const gravar = () => gravarDocumento(novoDocumento(VISOES), { ...visao, atualizadoEm: horaDoServidor() })
    // When the action doesn't go through, the name and the sharing mark stay as typed for another
    // try.
    if (!(await rodar('salvar', gravar, 'salvar a visão'))) return
    setNome('')
    setCompartilhada(false)
  }
  // The view's id doubles as the action id, while saving uses 'salvar'; that is how the save
  // button knows that it is the one running.
  const apagar = (id: string) => rodar(id, () => apagarDocumento(docDoAmbiente(VISOES, id)), 'apagar a visão')
  const deQuem = (visao: VisaoSalva) => {
    if (visao.donoUid !== uid) return 'de outro contador deste cliente'
    return visao.compartilhada ? 'sua · compartilhada com os contadores deste cliente' : 'só sua'
  }

  // Shared views from others can be applied but have no delete button. Applying hands over the
  // saved filters whole, not merged with the current ones. Saving needs a name that isn't blank
  // and at least one filter in use, and is blocked while a save is running.
  return (
    <details className="text-sm">
      <summary className="w-fit cursor-pointer font-medium text-slate-700">
        Visões salvas{visoes.length > 0 && ` (${visoes.length})`}
      </summary>
      <div className="cartao mt-2 flex flex-col gap-2">
        <AvisoDaCentral tom="erro">{erro ?? minhas.erro}</AvisoDaCentral>
        {visoes.length === 0 && (
          <p className="text-slate-600">
            Nenhuma visão salva nesta lista. Escolha os filtros e salve com um nome para voltar a eles num clique.
          </p>
        )}
        {visoes.map(visao => (
          <div key={visao.id} className="flex flex-wrap items-center gap-2">
            <Botao variante="escritorio" onClick={() => mudar(visao.filtros)}>
              {visao.nome}
            </Botao>
            <span className="text-xs text-slate-600">{deQuem(visao)}</span>
            {visao.donoUid === uid && (
              <BotaoRemover
                rotulo="Apagar"
                aria-label={`Apagar a visão ${visao.nome}`}
                onClick={() => apagar(visao.id)}
              />
            )}
          </div>
        ))}
        <div className="flex flex-wrap items-end gap-x-4 gap-y-2">
          <CampoForm label="Nome da visão (os filtros de agora)" className="w-72 max-w-full">
            <CampoTexto placeholder="Ex.: pedidos esperando por mim" maxLength={80} value={nome} aoMudar={setNome} />
          </CampoForm>
          <LinhaDeMarcar checked={compartilhada} aoMudar={setCompartilhada}>
            Compartilhar com os contadores deste cliente
          </LinhaDeMarcar>
          <Botao variante="secundario" disabled={!nome.trim() || semFiltros || indo === 'salvar'} onClick={salvar}>
            {indo === 'salvar' ? 'Salvando…' : 'Salvar visão'}
          </Botao>
        </div>
        {semFiltros && <p className="text-xs text-slate-600">Escolha ao menos um filtro para salvar.</p>}
      </div>
    </details>
  )
}
