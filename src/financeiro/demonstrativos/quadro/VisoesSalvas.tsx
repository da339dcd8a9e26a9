/*
 * Keeps named sets of filters in the device's storage, one list per type of statement, and offers
 * them in a menu. Opening one hands its stored params to `aoAbrir`. Saving and deleting both ask
 * for a name and then go through `trocar`, which updates storage and state together so the menu
 * shows the list just written.
 */
import { Bookmark } from 'lucide-react'
import { useState } from 'react'
import { diaBr } from '@/data/calendario/textos'
import { useToast } from '@/data/ui/avisos/toasts'
import { MenuDeAcoes } from '@/data/ui/janelas/MenuDeAcoes'
import { pedirTexto } from '@/data/ui/janelas/perguntas'
import { guardarNoAparelho, lerDoAparelho } from '@/shell/aparelho/guardados'
import { diasDoPeriodo } from '../../periodo/buscasDoPeriodo'
import type { FiltrosDoDemonstrativo, TipoDeDemonstrativo } from '../motor/tipos'
import { filtrosParaUrl } from './filtros'

interface VisaoDoDemonstrativo {
  nome: string
  params: Record<string, string>
}

interface Props {
  tipo: TipoDeDemonstrativo
  filtros: FiltrosDoDemonstrativo
  aoAbrir: (params: Record<string, string>) => void
}

/**
 * Nothing stored gives an empty list, and so does text that is not JSON or not an array, because
 * the parse and the filter both run inside the `try`.
 */
function lerVisoes(chave: string): VisaoDoDemonstrativo[] {
  try {
    return JSON.parse(lerDoAparelho(chave) ?? '[]').filter((visao: VisaoDoDemonstrativo) => visao.nome && visao.params)
  } catch {
    return []
  }
}

export function VisoesSalvas({ tipo, filtros, aoAbrir }: Props) {
  const chave = `visoes-do-demonstrativo:${tipo}`
  const notificar = useToast()
  const [visoes, setVisoes] = useState(() => lerVisoes(chave))

  // Rereads storage rather than trusting `visoes`, so a view stored since this component last read
  // the list is not lost. Called without `novas` it deletes; called with one it replaces the
  // namesake, which moves to the end.
  function trocar(nome: string, ...novas: VisaoDoDemonstrativo[]) {
    const lista = [...lerVisoes(chave).filter(visao => visao.nome !== nome), ...novas]
    guardarNoAparelho(chave, JSON.stringify(lista))
    setVisoes(lista)
  }

  async function salvar() {
    const { de, ate } = diasDoPeriodo(filtros)
    const resposta = await pedirTexto({
      titulo: 'Salvar esta visão',
      tom: 'info',
      mensagem: 'Guarda este conjunto de filtros com um nome, para abrir de novo com um clique.',
      detalhes: [{ rotulo: 'Período', valor: `${diaBr(de)} a ${diaBr(ate)}` }],
      rotulo: 'Nome da visão',
      ajuda: 'Fica salva neste navegador. Um nome que já existe substitui a visão antiga.',
      placeholder: 'Ex.: Postos da zona sul — trimestre',
      confirmar: 'Salvar a visão',
      umaLinha: true,
    })
    const nome = resposta?.trim()
    // A missing answer and a name made only of spaces both stop here, before anything is written.
    if (!nome) return
    trocar(nome, { nome, params: filtrosParaUrl(filtros, tipo) })
    notificar('Visão salva.')
  }

  async function apagar() {
    const nome = await pedirTexto({
      titulo: 'Apagar uma visão salva',
      tom: 'perigo',
      mensagem: ['Visões salvas neste navegador:', ...visoes.map(visao => `• ${visao.nome}`)].join('\n'),
      rotulo: 'Nome da visão a apagar',
      ajuda: 'Escreva o nome exatamente como aparece na lista.',
      confirmar: 'Apagar a visão',
      cancelar: 'Voltar',
      umaLinha: true,
    })
    // The match is exact, upper and lower case included; a name that matches nothing leaves the
    // list as it was.
    if (nome) trocar(nome.trim())
  }

  return (
    <MenuDeAcoes
      rotulo="Visões"
      variante="secundario"
      icone={<Bookmark size={16} />}
      itens={[
        ...visoes.map(({ nome, params }) => ({ id: `visao:${nome}`, rotulo: nome, aoClicar: () => aoAbrir(params) })),
        { id: 'salvar', rotulo: 'Salvar esta visão', separado: visoes.length > 0, aoClicar: salvar },
        ...(visoes.length ? [{ id: 'apagar', rotulo: 'Apagar uma visão salva', perigo: true, aoClicar: apagar }] : []),
      ]}
    />
  )
}
