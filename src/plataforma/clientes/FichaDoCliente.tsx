/*
 * Shows one client's setup checklist in a dialog. The facts are read from the server by client id,
 * then checklistDoCliente joins them with the implantation summary, the WhatsApp state and the
 * current time, and each item becomes a row with a mark and a button. Rows do not act by
 * themselves: they pass the item's alvo up through aoAgir.
 */
import { noServidor } from '@nuvem/cliente/funcoes'
import { Check, CircleHelp, X } from 'lucide-react'
import { agoraEmISO } from '@/data/calendario/fuso'
import { useLeitura } from '@/data/leituras/useLeitura'
import { juntarClasses } from '@/data/texto/basico'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { BlocoDaJanela, Janela } from '@/data/ui/janelas/Janela'
import { Botao } from '@/data/ui/pagina/Botao'
import { Esqueleto } from '@/data/ui/pagina/Esqueleto'
import { LinkDeRota } from '@/data/ui/pagina/LinkDeRota'
import { mensagemDeErro } from '@/sessao/erros/frases'
import type { Ambiente } from '@/sessao/tipos'
import { enderecoDaSecao } from '../console/enderecoDaSecao'
import type { ResumoDaImplantacao } from '../implantacao/colecoes'
import { checklistDoCliente, type ItemDoChecklistDoCliente } from './checklist'

const fatosDoCliente = noServidor<typeof import('./servidor/fatosDoCliente.funcao')>('fatosDoCliente')

/**
 * The keys are words because Item looks them up with feito turned into text. Not knowing is a
 * third state with its own mark, kept apart from something known to be missing.
 */
const MARCAS = {
  true: { Icone: Check, cor: 'bg-emerald-100 text-emerald-800', dito: 'Feito' },
  false: { Icone: X, cor: 'bg-amber-100 text-amber-900', dito: 'Falta' },
  null: { Icone: CircleHelp, cor: 'bg-slate-100 text-slate-600', dito: 'Não se sabe' },
}

interface PropsDoItem {
  item: ItemDoChecklistDoCliente
  aoAgir: (alvo: ItemDoChecklistDoCliente['alvo']) => void
}

function Item({ item: { titulo, detalhe, feito, quem, acao, alvo }, aoAgir }: PropsDoItem) {
  // The template literal turns true, false and null into the three keys of MARCAS, so a null feito
  // finds its entry instead of being taken for false.
  const { Icone, cor, dito } = MARCAS[`${feito}`]
  return (
    <li className="flex flex-wrap items-center gap-x-3 gap-y-2 py-2.5">
      <span className={juntarClasses('flex size-6 shrink-0 items-center justify-center rounded-full', cor)}>
        <Icone role="img" aria-label={dito} size={14} />
      </span>
      <span className="min-w-0 flex-1 basis-52 text-sm">
        <span className="font-medium text-slate-900">{titulo}</span>
        {feito !== true && <span className="text-xs text-slate-500"> · {quem}</span>}
        <span className="block text-slate-600">{detalhe}</span>
      </span>
      <Botao variante="escritorio" onClick={() => aoAgir(alvo)}>
        {acao}
      </Botao>
    </li>
  )
}

interface Props {
  cliente: Ambiente
  implantacao: ResumoDaImplantacao | null
  /** Nulo enquanto não se sabe. */
  whatsapp: boolean | null
  aoAgir: PropsDoItem['aoAgir']
  aoFechar: () => void
}

/** O que falta para o cliente usar o sistema, e quem o faz. */
export function FichaDoCliente({ cliente: { id, nome, adminEmail }, implantacao, whatsapp, aoAgir, aoFechar }: Props) {
  const { atual } = useLeitura(id, () => fatosDoCliente({ orgId: id }))
  // Runs before the read settles too, with null in place of the facts, but the list is drawn only
  // once atual exists. After a failed read the list still appears under the error, built from null
  // facts. The title counts only a true feito: with true, null and false it says "1 de 3 prontos".
  const itens = checklistDoCliente(atual?.valor ?? null, implantacao, whatsapp, agoraEmISO())
  return (
    <Janela
      open
      size="lg"
      title={nome || id}
      subtitulo={[id, adminEmail].filter(Boolean).join(' · ')}
      aoFechar={aoFechar}
    >
      {atual?.erro && <Aviso>{mensagemDeErro(atual.erro, 'ler a situação deste cliente')}</Aviso>}
      {atual ? (
        <BlocoDaJanela titulo={`${itens.filter(({ feito }) => feito).length} de ${itens.length} prontos`}>
          <ul className="divide-y divide-slate-200">
            {itens.map(item => (
              <Item key={item.chave} item={item} aoAgir={aoAgir} />
            ))}
          </ul>
        </BlocoDaJanela>
      ) : (
        <Esqueleto linhas={5} altura="h-12" />
      )}
      <p className="mt-4 text-sm">
        <LinkDeRota to={enderecoDaSecao('acessos', { orgId: id })}>Quem da equipe entrou neste cliente</LinkDeRota>
      </p>
    </Janela>
  )
}
