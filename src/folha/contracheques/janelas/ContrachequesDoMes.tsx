/*
 * Offers the payslip actions that apply to the whole month in a menu and opens the window of the
 * one picked. The chosen key is the only state: it selects both the menu texts and the window, and
 * closing sets it back to null. Each window in the table must therefore accept the same three
 * props.
 */
import { FileText, Printer, Send } from 'lucide-react'
import { useMemo, useState } from 'react'
import { MenuDeAcoes } from '@/data/ui/janelas/MenuDeAcoes'
import { useAuth } from '@/sessao/contexto'
import { fechaAFolha } from '../../direitos'
import { linhasDaPrevia } from '../../previa/lista/linhasDaPrevia'
import type { Previa } from '../../previa/tipos'
import { JanelaDaPublicacao } from './JanelaDaPublicacao'
import { JanelaDosModelos } from './JanelaDosModelos'

const ACOES = {
  imprimir: {
    rotulo: 'Imprimir',
    descricao: 'De todos, no modelo que você escolher',
    icone: <Printer size={16} />,
    Janela: JanelaDosModelos,
  },
  publicar: {
    rotulo: 'Publicar',
    descricao: 'No aplicativo e no Portal do Colaborador',
    icone: <Send size={16} />,
    Janela: JanelaDaPublicacao,
  },
}

type Acao = keyof typeof ACOES

/**
 * Mounted only while an action is open, so the lines are not worked out just for showing the menu.
 */
function ComTodosDoMes({ acao, previa, aoFechar }: { acao: Acao; previa: Previa; aoFechar: () => void }) {
  const linhas = useMemo(() => linhasDaPrevia(previa).linhas, [previa])
  const { Janela } = ACOES[acao]
  return <Janela previa={previa} linhas={linhas} aoFechar={aoFechar} />
}

export function ContrachequesDoMes({ previa }: { previa: Previa }) {
  const { ator } = useAuth()
  const [acao, setAcao] = useState<Acao | null>(null)
  // Printing is always offered; publishing needs a signed-in user whom fechaAFolha accepts.
  const oferecidas: Acao[] = ator && fechaAFolha(ator) ? ['imprimir', 'publicar'] : ['imprimir']
  return (
    <>
      <MenuDeAcoes
        rotulo="Contracheques"
        icone={<FileText size={16} />}
        itens={oferecidas.map(id => ({ ...ACOES[id], id, aoClicar: () => setAcao(id) }))}
      />
      {acao && <ComTodosDoMes acao={acao} previa={previa} aoFechar={() => setAcao(null)} />}
    </>
  )
}
