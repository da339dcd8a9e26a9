/*
 * Asks for confirmation of a change to one or more rubricas, sends it and shows what was refused.
 * The `mudanca` key picks texts and server action from MUDANCAS; `confirmar` checks the input,
 * sends the codes and reads the counts. With no refusals the window closes with a toast. Otherwise
 * `resultado` takes the place of the question, and Recusas groups the refusals by cause with a
 * link to where each can be solved.
 */
import { type ReactNode, useRef, useState } from 'react'
import { mensagemDoErroDoEsocial, pedirAoEsocial } from '@/cadastro/esocial/pedirAoEsocial'
import type { RecusaDaRubrica } from '@/convencoes/rubricas/podeDesativarLinha'
import { agruparPor } from '@/data/empresa/agruparPor'
import { pluralizar } from '@/data/texto/basico'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { useToast } from '@/data/ui/avisos/toasts'
import { CampoForm } from '@/data/ui/formulario/CampoForm'
import { CampoTexto } from '@/data/ui/formulario/CampoTexto'
import { BotaoCancelar } from '@/data/ui/janelas/BotaoCancelar'
import { Janela } from '@/data/ui/janelas/Janela'
import { LinkDeRota } from '@/data/ui/pagina/LinkDeRota'
import { CampoDaNatureza } from './CamposDoS1010'

type Recusa = RecusaDaRubrica & { codigo: string; nome: string }
/**
 * The name of the count depends on the action, so all three are optional, while the list of
 * refusals is always expected.
 */
type Resposta = { tiradas?: number; feitas?: number; alteradas?: number; recusadas: Recusa[] }

/**
 * Drives the window and also the bulk buttons of the list, which appear in the order of these
 * keys. `desativar` and `reativar` share one server action and differ by the `ativa` flag sent
 * with it. `feito` holds the singular and the plural for the result sentence. A new key here
 * becomes a valid PedidoDeMudanca and gets its own bulk button.
 */
export const MUDANCAS = {
  conferir: {
    botao: 'Marcar como conferida',
    acao: 'conferirRubricas',
    feito: ['rubrica conferida', 'rubricas conferidas'],
    texto: 'O contador conferiu a natureza e as incidências. Qualquer mudança depois pede nova conferência.',
  },
  natureza: {
    botao: 'Dar natureza',
    acao: 'aceitarSugestoes',
    feito: ['rubrica com natureza', 'rubricas com natureza'],
    texto: 'As que estão sem natureza recebem esta, e ficam a conferir pelo contador.',
  },
  desativar: {
    botao: 'Desativar',
    acao: 'situacaoDasRubricas',
    feito: ['rubrica desativada', 'rubricas desativadas'],
    texto: 'A rubrica fica na tabela, mas deixa de ser oferecida. Dá para reativar depois.',
  },
  reativar: {
    botao: 'Reativar',
    acao: 'situacaoDasRubricas',
    feito: ['rubrica reativada', 'rubricas reativadas'],
    texto: 'A rubrica volta a poder ser usada.',
  },
  tirar: {
    botao: 'Tirar da tabela',
    acao: 'tirarRubricas',
    feito: ['rubrica saiu da tabela', 'rubricas saíram da tabela'],
    texto: 'Só sai a rubrica que nunca foi ao governo e que a folha não usa.',
  },
} as const

export interface PedidoDeMudanca {
  mudanca: keyof typeof MUDANCAS
  codigos: string[]
}

/**
 * How many refused rubricas a group lists before the rest go behind "e mais".
 */
const A_VISTA = 6

/**
 * Turns the place that holds the rubrica into a way out for the user. The last line catches the
 * remaining places and sends them to Pede ação; when `onde` is empty nothing is shown.
 */
function saidaDe(onde: Recusa['onde'], empresaId: string): ReactNode {
  const daEmpresa = `/app/rubricas-da-empresa?empresa=${empresaId}`
  if (onde === 'verba') return <LinkDeRota to={`${daEmpresa}&aba=verbas`}>Ver as ligações das verbas</LinkDeRota>
  if (onde === 'contracheque') return <LinkDeRota to={daEmpresa}>Abrir Rubricas da empresa</LinkDeRota>
  if (onde === 'lancamentos') return <LinkDeRota to="/app/prefolha">Abrir a Prévia da Folha</LinkDeRota>
  if (onde === 'folha_a_enviar') return <p>O botão "Gerar os S-1010" fica no alto da lista.</p>
  return onde && <LinkDeRota to="/app/esocial?aba=acao">Abrir Pede ação</LinkDeRota>
}

function Recusas({ recusas, empresaId }: { recusas: Recusa[]; empresaId: string }) {
  // Keys of the groups already expanded. Expanding one leaves the others short.
  const [inteiros, setInteiros] = useState<string[]>([])
  const varias = recusas.length > 1
  // With several refusals, those caused by a verba take one shared title, so that differing
  // reasons don't split them into many notices. A single refusal keeps its own reason, which says
  // more.
  const tituloDe = ({ onde, motivo }: Recusa) =>
    varias && onde === 'verba' ? 'A folha usa, ligada a uma verba' : motivo
  // Place and title together form the key, so equal reasons from different places stay apart and
  // get their own link. The largest groups come first.
  const grupos = [...agruparPor(recusas, recusa => `${recusa.onde} ${tituloDe(recusa)}`)].sort(
    ([, a], [, b]) => b.length - a.length,
  )
  return grupos.map(([chave, grupo]) => {
    const primeira = grupo[0]!
    // A group of nine shows six and the button "e mais 3"; after the click all nine appear and the
    // button goes away.
    const vistas = inteiros.includes(chave) ? grupo : grupo.slice(0, A_VISTA)
    return (
      <Aviso key={chave}>
        <p className="font-medium">
          {tituloDe(primeira)}
          {varias && ` (${grupo.length})`}
        </p>
        <p>
          {vistas.map(({ codigo, nome }) => `${codigo} ${nome}`).join(' · ')}{' '}
          {vistas.length < grupo.length && (
            <button type="button" className="underline" onClick={() => setInteiros([...inteiros, chave])}>
              e mais {grupo.length - A_VISTA}
            </button>
          )}
        </p>
        {primeira.oQueFazer && <p>{primeira.oQueFazer}</p>}
        {saidaDe(primeira.onde, empresaId)}
      </Aviso>
    )
  })
}

export function JanelaDaSituacao({
  empresaId,
  mudanca,
  codigos,
  aoFechar,
}: PedidoDeMudanca & { empresaId: string; aoFechar: () => void }) {
  const avisar = useToast()
  // Used to put the focus on the first control when a required value is missing, whether that
  // control is an input or a button.
  const corpo = useRef<HTMLDivElement>(null)
  // Holds the reason when deactivating and the code when giving a natureza, since the two are
  // never asked together.
  const [escrito, setEscrito] = useState('')
  // Turned on by the first attempt without a value and never turned off. The messages also test
  // the text, so they vanish as soon as the user fills it in.
  const [falta, setFalta] = useState(false)
  const [enviando, setEnviando] = useState(false)
  const [erro, setErro] = useState('')
  // Stays undefined while the question is on screen, and is set only when something was refused.
  // From then on the main button is gone and the window can just be closed.
  const [resultado, setResultado] = useState<{ frase: string; recusadas: Recusa[] }>()
  const {
    botao,
    acao,
    feito: [um, varios],
    texto,
  } = MUDANCAS[mudanca]

  async function confirmar() {
    const valor = escrito.trim()
    // Only these two changes need a value. The text was trimmed, so a reason made of spaces counts
    // as missing and nothing is sent.
    if (!valor && (mudanca === 'desativar' || mudanca === 'natureza')) {
      setFalta(true)
      return corpo.current?.querySelector<HTMLElement>('input, button')?.focus()
    }
    setEnviando(true)
    setErro('')
    try {
      // `natureza` sends the chosen code. The other changes send `ativa`, true just for
      // `reativar`, and the reason, which is empty unless one was asked for.
      const resto = mudanca === 'natureza' ? { natRubr: valor } : { ativa: mudanca === 'reativar', motivo: valor }
      const pedido = { acao, empresaId, codigos, ...resto }
      const { tiradas, feitas, alteradas, recusadas } = (await pedirAoEsocial(pedido)) as Resposta
      // Takes the first count present. `??` keeps a real zero, so `tiradas: 0` means none were
      // removed rather than falling through to the next name.
      const quantas = tiradas ?? feitas ?? alteradas ?? 0
      const resumo = pluralizar(quantas, um, varios)
      const frase = `${resumo}. Nada foi ao governo.`
      if (!recusadas.length) {
        avisar(frase, 'success')
        return aoFechar()
      }
      // With nothing done, the sentence is an empty string instead of undefined, so the body
      // doesn't fall back to the initial question text. The toast then takes the error tone; with
      // at least one success it stays positive and still counts the refusals.
      setResultado({ frase: quantas ? frase : '', recusadas })
      avisar(
        `${resumo}; ${pluralizar(recusadas.length, 'ficou como estava', 'ficaram como estavam')}.`,
        quantas ? 'success' : 'error',
      )
    } catch (falha) {
      // The window stays open with what was typed, so the user can try again; the next attempt
      // clears this message first.
      setErro(mensagemDoErroDoEsocial(falha))
    } finally {
      setEnviando(false)
    }
  }

  return (
    <Janela
      open
      title={`${botao}: ${codigos.length === 1 ? `rubrica ${codigos[0]}` : `${codigos.length} rubricas`}`}
      aoFechar={aoFechar}
      footer={resultado && <BotaoCancelar>Fechar</BotaoCancelar>}
      principal={
        !resultado && {
          rotulo: botao,
          fazendo: 'Gravando…',
          gravando: enviando,
          variante: mudanca === 'tirar' ? 'perigo' : 'primario',
          aoClicar: confirmar,
        }
      }
    >
      <div ref={corpo} className="flex flex-col gap-3 text-sm text-slate-700">
        <p>{resultado?.frase ?? texto}</p>
        {!resultado && mudanca === 'desativar' && (
          <CampoForm
            label="Motivo"
            required
            error={falta && !escrito.trim() ? 'Diga por que a rubrica deixa de ser usada.' : null}
          >
            <CampoTexto value={escrito} maxLength={500} aoMudar={setEscrito} />
          </CampoForm>
        )}
        {!resultado && mudanca === 'natureza' && (
          <CampoDaNatureza dados={{ natRubr: escrito }} mudar={({ natRubr = '' }) => setEscrito(natRubr)} />
        )}
        {mudanca === 'natureza' && falta && !escrito && <p className="text-red-700">Escolha a natureza.</p>}
        {resultado && <Recusas recusas={resultado.recusadas} empresaId={empresaId} />}
        {erro && (
          <Aviso gravidade="impede" papel="alert">
            {erro}
          </Aviso>
        )}
      </div>
    </Janela>
  )
}
