/*
 * Shows one event as a collapsible card: the summary line gives name, date and head count, and the
 * body gives the team, the suppliers' comings and goings, and a button for the event's document.
 * All but the document comes ready in evento. The document is read from the server on request,
 * through abrirTermo, which runs inside gravar so that the button is disabled while gravando is
 * true. A cancelled event loses its head count and team, yet keeps its suppliers and its document.
 */
import { noServidor } from '@nuvem/cliente/funcoes'
import { recusarSe } from '@nuvem/comum/erros'
import { FileText } from 'lucide-react'
import { horaDoInstante } from '@/data/calendario/fuso'
import { diaBr } from '@/data/calendario/textos'
import { agruparPor } from '@/data/empresa/agruparPor'
import { abrirPapel, papelNaPropriaTela } from '@/data/papel/abrir'
import { compararTexto } from '@/data/texto/basico'
import { Selo } from '@/data/ui/avisos/Selo'
import { useGravacao } from '@/data/ui/avisos/useGravacao'
import { Botao } from '@/data/ui/pagina/Botao'
import { montarTermoDoEvento } from '@/eventos/termo/papelDoTermo'
import type { EventoDaCasa } from '../tipos'

const portalTermoDoEvento = noServidor<typeof import('../servidor/portalTermoDoEvento.funcao')>('portalTermoDoEvento')

interface Props {
  evento: EventoDaCasa
  pedido: { clienteId?: string }
}

/**
 * The order matters: open the tab, read the data, build the paper, then hand it the tab opened at
 * the start. When papelNaPropriaTela() is true no tab is opened and abrirPapel receives null
 * instead.
 */
async function abrirTermo(eventoId: string, pedido: Props['pedido']): Promise<void> {
  // Aberta no clique: depois da leitura, o navegador a bloquearia.
  const janela = papelNaPropriaTela() ? null : window.open('', '_blank')
  // window.open returns null when the browser refuses the tab, so the text is written only if
  // there is one. It gives the person something to read while the server answers.
  if (janela) janela.document.body.textContent = 'Abrindo o termo…'
  try {
    recusarSe(abrirPapel(montarTermoDoEvento(await portalTermoDoEvento({ ...pedido, eventoId })), 'o termo', janela))
  } catch (erro) {
    // Without this a failed read would leave a tab stuck on the waiting text. The error is thrown
    // again so that the caller's gravar still receives it.
    janela?.close()
    throw erro
  }
}

/** Uma noite: quem trabalha nela, quem os fornecedores mandaram e o termo. */
export function EventoNaLista({ evento, pedido }: Props) {
  const { gravar, gravando } = useGravacao()
  // The place serves as the heading when nome is empty, and joins the second line only when there
  // is a name, so it is not shown twice. With horaInicio 19:00 and horaFim 23:00 the hours read
  // 19:00–23:00; with no horaFim they read 19:00, without a dangling dash.
  const { id, nome, localNome, data, horaInicio, horaFim, cancelado, equipe, acessos, temTermo } = evento
  return (
    <details className="cartao p-0">
      <summary className="flex cursor-pointer flex-wrap items-center justify-between gap-x-4 gap-y-1 p-4 text-sm">
        <span className="min-w-0">
          <span className="block font-semibold text-slate-900">{nome || localNome}</span>
          <span className="text-slate-600 tabular-nums">
            {[diaBr(data), [horaInicio, horaFim].filter(Boolean).join('–'), nome && localNome]
              .filter(Boolean)
              .join(' · ')}
          </span>
        </span>
        {cancelado ? (
          <Selo tom="grave">Cancelado</Selo>
        ) : (
          <span className="text-slate-600 tabular-nums">{equipe.totalDaEquipe} pessoa(s)</span>
        )}
      </summary>
      <div className="flex flex-col gap-5 px-4 pb-4 text-sm">
        {cancelado ? <p className="text-slate-600">Este evento foi cancelado.</p> : <Equipe equipe={equipe} />}
        {acessos.length > 0 && <Fornecedores acessos={acessos} />}
        {temTermo && (
          <Botao
            variante="secundario"
            className="self-start"
            icone={<FileText aria-hidden size={16} />}
            disabled={gravando}
            onClick={() =>
              void gravar(async () => {
                // Awaited here so that a rejection from abrirTermo rejects the function given to
                // gravar instead of getting lost.
                await abrirTermo(id, pedido)
                return ''
              }, 'abrir o termo')
            }
          >
            Termo de execução
          </Botao>
        )}
      </div>
    </details>
  )
}

/**
 * Whether the lists appear depends on totalDaEquipe, not on the length of pessoas. A role with
 * naEquipe 3 and contratado 5 reads "3 de 5"; with contratado 0 it reads just "3". The index in
 * each person's key keeps two people of the same name apart.
 */
const Equipe = ({ equipe: { totalDaEquipe, porFuncao, pessoas } }: { equipe: EventoDaCasa['equipe'] }) => (
  <section>
    <h4 className="mb-2 font-semibold text-slate-900">Equipe deste evento · {totalDaEquipe} pessoa(s)</h4>
    {totalDaEquipe ? (
      <>
        <ul className="mb-2 flex flex-wrap gap-2">
          {porFuncao.map(({ funcao, naEquipe, contratado }) => (
            <li key={funcao} className="rounded-full bg-marca-50 px-2 py-0.5 text-xs font-medium text-marca-800">
              {funcao}: {naEquipe}
              {contratado > 0 && ` de ${contratado}`}
            </li>
          ))}
        </ul>
        <ul className="divide-y divide-slate-100">
          {pessoas.map(({ nome, funcao, cpf }, i) => (
            <li key={`${nome}-${i}`} className="flex flex-wrap justify-between gap-x-4 py-1.5">
              <span>
                <span className="font-medium text-slate-900">{nome}</span> · {funcao}
              </span>
              <span className="text-slate-600 tabular-nums">{cpf}</span>
            </li>
          ))}
        </ul>
      </>
    ) : (
      <p className="text-slate-600">A equipe aparece aqui assim que for confirmada.</p>
    )}
  </section>
)

const hora = (instante: string | null) => horaDoInstante(instante) || '—'

function Fornecedores({ acessos }: Pick<EventoDaCasa, 'acessos'>) {
  // One credential may have several accesses, so people are counted by distinct credencialId:
  // accesses of A, A and B make two people. For the same reason the row keys below join the
  // credential with its entry time.
  const quantos = new Set(acessos.map(({ credencialId }) => credencialId)).size
  const dentro = acessos.filter(acesso => acesso.dentro).length
  // Accesses without a company share the 'Sem empresa' group, which is sorted by name among the
  // others. Spreading into a new array lets the sort below reorder the groups in place without
  // touching what agruparPor returned.
  const porEmpresa = [...agruparPor(acessos, ({ empresaNome }) => empresaNome || 'Sem empresa')]
  return (
    <section>
      <h4 className="mb-2 font-semibold text-slate-900">
        Fornecedores · {quantos} pessoa(s) · {dentro} ainda dentro
      </h4>
      {porEmpresa
        .sort(([a], [b]) => compararTexto(a, b))
        .map(([empresa, dela]) => (
          <div key={empresa} className="mb-2">
            <h5 className="text-xs font-semibold text-slate-600">{empresa}</h5>
            <ul className="divide-y divide-slate-100">
              {dela.map(acesso => (
                <li
                  key={`${acesso.credencialId}-${acesso.entrada}`}
                  className="flex flex-wrap justify-between gap-x-4 py-1.5"
                >
                  <span>
                    <span className="font-medium text-slate-900">{acesso.pessoaNome}</span> · {acesso.funcao}
                  </span>
                  <span className="text-slate-600 tabular-nums">
                    {hora(acesso.entrada)} → {acesso.dentro ? 'dentro' : hora(acesso.saida)}
                  </span>
                </li>
              ))}
            </ul>
          </div>
        ))}
    </section>
  )
}
