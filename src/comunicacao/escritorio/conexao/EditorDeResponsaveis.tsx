/*
 * Edits the list of people who may manage the connection. The candidates are read once on mount,
 * the choice is kept as a local draft of uids, and saving sends the whole draft in a single call.
 * Until then, adding and removing change nothing outside this component. aoFechar runs after a
 * successful save or on cancel.
 */
import { useEffect, useState } from 'react'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { useGravacao } from '@/data/ui/avisos/useGravacao'
import { CampoForm } from '@/data/ui/formulario/CampoForm'
import { BotaoRemover } from '@/data/ui/formulario/linhas'
import { Selecao } from '@/data/ui/formulario/Selecao'
import { Botao } from '@/data/ui/pagina/Botao'
import { useAuth } from '@/sessao/contexto'
import { mensagemDeErro } from '@/sessao/erros/frases'
import type { AcoesDoConector } from '../../contratos'
import type { ResponsaveisDaConexao } from '../tipos'
import { chamarAcaoDoConector } from './chamarAcaoDoConector'

/**
 * Derived from the action's contract, so the shape of a candidate follows what the connector is
 * declared to answer.
 */
type Candidato = AcoesDoConector['candidatosDaConexao']['responde']['pessoas'][number]

/**
 * An empty object means still reading; afterwards either pessoas or erro is set, never both.
 */
function useCandidatos() {
  const [lidos, setLidos] = useState<{ pessoas?: Candidato[]; erro?: string }>({})
  useEffect(() => {
    // Cleared on unmount, so an answer that arrives after the editor closed is ignored instead of
    // being put into state.
    let aberto = true
    chamarAcaoDoConector('candidatosDaConexao', {}).then(
      ({ pessoas }) => aberto && setLidos({ pessoas }),
      erro => aberto && setLidos({ erro: mensagemDeErro(erro, 'ler as pessoas') }),
    )
    return () => {
      aberto = false
    }
  }, [])
  return lidos
}

interface Props {
  lista: ResponsaveisDaConexao | null
  aoFechar: () => void
}

export function EditorDeResponsaveis({ lista, aoFechar }: Props) {
  const { uid, isSuperAdmin } = useAuth()
  const { pessoas, erro } = useCandidatos()
  const { gravar, gravando } = useGravacao({ frase: (e, fazia) => mensagemDeErro(e, fazia, 'Não deu certo.') })
  // Read once: a later change in lista does not overwrite the draft. With no list yet, it proposes
  // the current user, except a super admin, who starts with nobody. A list that exists but is
  // empty stays empty, since ?? gives way only to null or undefined.
  const [escolhidos, setEscolhidos] = useState(() => lista?.uids ?? (uid && !isSuperAdmin ? [uid] : []))

  // These early returns come after all the hooks, which React needs to be called in the same order
  // on each render.
  if (erro) return <Aviso gravidade="impede">{erro}</Aviso>
  if (!pessoas) return <p className="text-sm text-slate-600">Lendo as pessoas…</p>

  // Falls back to the name saved in the list for someone who is no longer a candidate, so that
  // person can still be recognised and removed.
  const nomeDe = (quem: string) =>
    pessoas.find(pessoa => pessoa.uid === quem)?.nome ?? lista?.pessoas[quem]?.nome ?? 'Pessoa sem acesso'
  const salvar = async () => {
    const fazer = async () => {
      await chamarAcaoDoConector('definirGestores', { uids: escolhidos })
      return 'Lista salva. Fica no histórico quem mudou e o que mudou.'
    }
    // On failure the editor stays open with the draft intact.
    if (await gravar(fazer)) aoFechar()
  }
  // Chosen people are filtered out of the options, which keeps uids from repeating in the draft
  // and as list keys. The key on Selecao changes with the number chosen, so each addition or
  // removal mounts it again, blank. An empty draft cannot be saved.
  return (
    <div data-sem-aviso className="flex flex-col gap-3">
      {escolhidos.length ? (
        <ul className="flex flex-wrap gap-2">
          {escolhidos.map(quem => (
            <li key={quem} className="flex items-center gap-1 rounded-full bg-slate-100 pr-1 pl-3 text-sm">
              {nomeDe(quem)}
              <BotaoRemover
                rotulo="×"
                title="Tirar da lista"
                aria-label={`Tirar da lista: ${nomeDe(quem)}`}
                disabled={gravando}
                onClick={() => setEscolhidos(escolhidos.filter(outro => outro !== quem))}
              />
            </li>
          ))}
        </ul>
      ) : (
        <p className="text-sm text-slate-600">Ninguém escolhido ainda.</p>
      )}
      <CampoForm label="Adicionar pessoa" className="max-w-md">
        <Selecao
          key={escolhidos.length}
          ordenar
          buscar
          vazio="Digite o nome…"
          disabled={gravando}
          opcoes={pessoas
            .filter(pessoa => !escolhidos.includes(pessoa.uid))
            .map(pessoa => ({ id: pessoa.uid, nome: `${pessoa.nome} (${pessoa.papel})` }))}
          aoEscolher={quem => quem && setEscolhidos([...escolhidos, quem])}
        />
      </CampoForm>
      <div className="flex gap-2">
        <Botao disabled={gravando || !escolhidos.length} onClick={salvar}>
          Salvar lista
        </Botao>
        <Botao variante="secundario" disabled={gravando} onClick={aoFechar}>
          Cancelar
        </Botao>
      </div>
    </div>
  )
}
