/*
 * Lists the saved versions of the company texts, newest first, and lets someone who may edit bring
 * an older one back. Bringing it back writes nothing: the version goes into the shared draft, the
 * screen changes to the editor, and it takes effect only when saved there. If the draft has
 * unsaved changes, the user must first agree to lose them.
 */
import { dataHoraBr } from '@/data/calendario/textos'
import { useCollection } from '@/data/leituras/ganchos'
import { pluralizar } from '@/data/texto/basico'
import { Selo } from '@/data/ui/avisos/Selo'
import { useToast } from '@/data/ui/avisos/toasts'
import { ErroComTentar } from '@/data/ui/formulario/ErroComTentar'
import { pedirConfirmacao } from '@/data/ui/janelas/perguntas'
import { Botao } from '@/data/ui/pagina/Botao'
import { Esqueleto } from '@/data/ui/pagina/Esqueleto'
import { Painel } from '@/data/ui/pagina/Pagina'
import { Vazio } from '@/data/ui/pagina/Vazio'
import { mensagemDeErro } from '@/sessao/erros/frases'
import { juntarCamadas, tamanhoDaCamada } from '../propostas/camadas'
import type { VersaoDosTextos } from './salvarTextos'
import type { TextosEmEdicao } from './useTextosEmEdicao'

/**
 * Splits the formatted moment at the comma and space into date and time, in that order. It leans
 * on dataHoraBr keeping that separator: without it the whole text would land in the date and the
 * time would be undefined.
 */
const dataEHora = (em: string) => dataHoraBr(em).split(', ')

function oQueMudava(versao: VersaoDosTextos): string {
  const { textos, ocultos } = tamanhoDaCamada(versao)
  // The hidden part appears only when there is something hidden: with ocultos at 2 the line ends
  // in " · 2 escondidos", and with 0 it stops after the texts.
  return pluralizar(textos, 'texto mudado', 'textos mudados') + (ocultos ? ` · ${ocultos} escondidos` : '')
}

interface Props {
  emEdicao: TextosEmEdicao
  podeEditar: boolean
  /**
   * Called once the version is in the draft; Central uses it to change to the texts tab.
   */
  aoCarregar: () => void
}

/** Cada vez que se salvaram os textos da empresa. */
export function HistoricoDosTextos({ emEdicao, podeEditar, aoCarregar }: Props) {
  const notificar = useToast()
  const { data, carregando, erro } = useCollection('propostas_textos_historico')
  // Newest first, because the first row is the one marked as in force and gets no button to go
  // back to it. The moments are compared as text, so they must be written in a form whose text
  // order is also time order. toSorted makes a copy and leaves the collection's own array alone.
  const versoes = data.toSorted((a, b) => (a.em < b.em ? 1 : -1))

  async function voltar(versao: VersaoDosTextos) {
    // Only unsaved changes call for a question; with a clean draft the version loads straight
    // away.
    if (emEdicao.empresaMudou) {
      const [data = '', hora = ''] = dataEHora(versao.em)
      const sim = await pedirConfirmacao({
        titulo: 'Trocar o que você está editando por esta versão?',
        tom: 'atencao',
        mensagem:
          'Você tem alterações não salvas nos textos da empresa. A versão do histórico entra no editor no lugar delas.',
        detalhes: [
          { rotulo: 'Versão de', valor: `${data} às ${hora}` },
          { rotulo: 'Salva por', valor: versao.porNome || '—' },
        ],
        aviso: 'As alterações não salvas se perdem.',
        confirmar: 'Trocar pela versão do histórico',
        cancelar: 'Continuar editando',
      })
      // Declining leaves the draft and the tab exactly as they were.
      if (!sim) return
    }
    // Takes the same path as typing in the company editor, so the loaded version becomes an
    // ordinary draft that can be saved or discarded.
    emEdicao.mudarEmpresa(juntarCamadas(versao))
    aoCarregar()
    notificar('Versão carregada no editor — confira e salve para ela valer.')
  }

  // The error comes before the empty list, otherwise a failed read could tell the user that no
  // version was ever saved.
  if (erro) return <ErroComTentar mensagem={mensagemDeErro(erro, 'ler o histórico dos textos')} />
  if (carregando) return <Esqueleto linhas={4} altura="h-12" />
  if (!versoes.length)
    return (
      <Vazio
        titulo="Nenhuma versão ainda"
        dica="Cada vez que alguém salvar os textos da empresa, a versão fica guardada aqui."
      />
    )
  return (
    <Painel>
      <ol aria-label="Histórico dos textos da empresa" className="divide-y divide-slate-200">
        {versoes.map((versao, i) => {
          const [data, hora] = dataEHora(versao.em)
          return (
            <li key={versao.id} className="flex flex-wrap items-center gap-x-6 gap-y-2 px-4 py-3 text-sm">
              <span className="w-32 tabular-nums">
                {data}
                <span className="ml-2 text-slate-600">{hora}</span>
              </span>
              <span className="min-w-0 flex-1 basis-44 break-words">
                {versao.porNome || '—'}
                {versao.porEmail && <span className="block text-xs text-slate-600">{versao.porEmail}</span>}
              </span>
              <span className="text-slate-700">{oQueMudava(versao)}</span>
              <span className="ml-auto flex w-28 justify-end">
                {i === 0 ? (
                  <Selo tom="ok">em vigor</Selo>
                ) : (
                  podeEditar && (
                    <Botao variante="escritorio" onClick={() => void voltar(versao)}>
                      Voltar a esta
                    </Botao>
                  )
                )}
              </span>
            </li>
          )
        })}
      </ol>
    </Painel>
  )
}
