/*
 * Edits a batch of marked allocations in one window, either changing their schedule or ending
 * them. The form state becomes a mudanca, which joins the records and today's date in a pedido,
 * and planoDoLote turns that pedido into a plano. The plano feeds the preview lists, the button
 * label and the past-days confirmation. The same pedido and plano go to aplicarLote, so what gets
 * written is what was on screen. Applying runs its checks first, then freezes the records until
 * the answer arrives.
 */
import { useMemo, useState } from 'react'
import { hoje as diaDeHoje } from '@/data/calendario/fuso'
import { pluralizar } from '@/data/texto/basico'
import { CampoForm } from '@/data/ui/formulario/CampoForm'
import { CampoTexto } from '@/data/ui/formulario/CampoTexto'
import { NotaDoFormulario } from '@/data/ui/formulario/linhas'
import { useErrosDoFormulario } from '@/data/ui/formulario/useErrosDoFormulario'
import { Janela } from '@/data/ui/janelas/Janela'
import { EscalarPorEmergencia } from '../conferir/CaixaDoVeredicto'
import { podeLiberar } from '../conferir/travas'
import { CampoValeAPartirDe, ConfirmacaoDosDiasPassados } from '../jornada/CampoValeAPartirDe'
import { avisoDoMesFechado } from '../jornada/trocaDeEscala'
import { useMesAnteriorAberto } from '../jornada/useMesAnteriorAberto'
import type { LoteDeEscala } from '../tipos'
import { CamposDaMudanca } from './CamposDaMudanca'
import { AvisoDoMesFechado } from './ConferenciaDaLotacao'
import type { Cadastros } from './cadastros'
import { CartoesDeEscolha, ErroNoRodape } from './campos'
import { aplicarLote } from './gravarLote'
import type { PropostaDeLote } from './limiteLegal'
import { dataDaMudanca, type MudancaEmLote, SEM_MUDANCA, tocaAJornada, valePorData } from './mudancaEmLote'
import { PessoasDoLote } from './PessoasDoLote'
import { CONFIRME_O_PASSADO, efeitoDaDataNoLote } from './passado'
import { MAXIMO_DO_MOTIVO, type PedidoDeLote, planoDoLote } from './planoDoLote'
import { CampoDoUltimoDia, confirmarOUltimoDia, erroNoUltimoDia, ultimoDiaProvavel } from './ultimoDiaNoPosto'
import { useLiberar } from './useCadastros'
import { useMesFechadoDesde } from './useMesFechadoDesde'

const TIPOS = [
  { valor: 'edicao', titulo: 'Alterar', explicacao: 'Jornada, horário, folgas ou posto.' },
  { valor: 'encerrar', titulo: 'Tirar do posto', explicacao: 'Encerra as lotações marcadas.' },
] as const

/**
 * Lives outside the component so the ref keeps one identity: React calls it when the alert mounts,
 * and with null when it unmounts, instead of on each render. An inline function would scroll the
 * window again at every keystroke.
 */
const trazerAVista = (aviso: HTMLElement | null) => aviso?.scrollIntoView({ block: 'nearest' })

interface Props {
  proposta: PropostaDeLote
  cadastros: Cadastros
  aoAplicar: (lote: LoteDeEscala) => void
  aoFechar: () => void
}

export function JanelaDoLote({ proposta, cadastros: aoVivo, aoAplicar, aoFechar }: Props) {
  const hoje = diaDeHoje()
  const liberar = useLiberar()
  const [tipo, setTipo] = useState<LoteDeEscala['tipo']>('edicao')
  // The proposal is spread after today's date, so a date it carries wins. It seeds the state once;
  // a later change to the prop does not reset what was edited.
  const [edicao, setEdicao] = useState<MudancaEmLote>({ aPartirDe: hoje, ...proposta.mudanca })
  const [motivo, setMotivo] = useState(proposta.motivo)
  // Holds the chave of the past-days summary that was accepted, not a yes or no. When an edit
  // produces a summary with another chave, the old acceptance stops matching and aplicar asks
  // again.
  const [confirmado, confirmar] = useState<string | null>(null)
  const [erro, setErro] = useState('')
  const [recusa, setRecusa] = useState('')
  // A gravação aparece na lista antes da resposta: enquanto ela não vem, a prévia fica a que foi conferida.
  const [aoGravar, setAoGravar] = useState<Cadastros | null>(null)
  const cadastros = aoGravar ?? aoVivo

  const [ultimoDia, setUltimoDia] = useState('')
  // Ending ignores edicao but leaves it in state, so going back to 'edicao' brings the earlier
  // choices back. The memo keeps the object's identity, which the pedido and plano memos below
  // depend on.
  const mudanca = useMemo<MudancaEmLote>(
    () => (tipo === 'encerrar' ? { encerrar: true, ultimoDia } : edicao),
    [tipo, ultimoDia, edicao],
  )
  const { aberto: mesAnteriorAberto, motivoDaDuvida } = useMesAnteriorAberto(true)
  const pedido = useMemo<PedidoDeLote>(
    () => ({ ids: new Set(proposta.escalaIds), mudanca, cadastros, hoje, mesAnteriorAberto, liberar }),
    [proposta, mudanca, cadastros, hoje, mesAnteriorAberto, liberar],
  )
  const plano = useMemo(() => planoDoLote(pedido), [pedido])
  const { itens, passado } = plano
  // The first blocked person with at least one trava that podeLiberar accepts decides the posto
  // whose context the emergency box uses. Undefined hides the box.
  const postoBarrado = plano.bloqueados.find(({ travas }) => travas?.some(podeLiberar))?.postoId
  const pessoas = itens.map(({ funcionarioId }) => cadastros.pessoaDe(funcionarioId))
  const aPartirDe = dataDaMudanca(mudanca) ?? ''
  // Days are YYYY-MM-DD strings, so < follows the calendar. A change without a date becomes '',
  // which sorts before today and also counts as rewriting. A future change that leaves the jornada
  // alone passes undefined to the closed-month hook.
  const reescreve = tocaAJornada(mudanca) || aPartirDe < hoje
  const diaFechado = useMesFechadoDesde(reescreve ? aPartirDe : undefined, hoje, pessoas)
  // The last argument is false only when there are people and mesAnteriorAberto answered exactly
  // false for each of them. An undecided answer, or an empty list, counts as open.
  const efeito = efeitoDaDataNoLote(
    mudanca,
    hoje,
    !pessoas.length || pessoas.some(pessoa => mesAnteriorAberto(pessoa) !== false),
  )
  // The last day is demanded only when ending, and a motivo made of spaces counts as missing.
  const { erros, cobrarErros } = useErrosDoFormulario(() => ({
    ultimoDia: mudanca.encerrar && erroNoUltimoDia(ultimoDia),
    motivo: !motivo.trim() && 'Escreva o motivo: ele fica no histórico de cada posto.',
  }))
  function mudar(campos: MudancaEmLote) {
    setErro('')
    setEdicao(atual => ({ ...atual, ...campos }))
  }

  async function escolher(novo: LoteDeEscala['tipo']) {
    setTipo(novo)
    if (novo !== 'encerrar' || ultimoDia) return
    const provavel = await ultimoDiaProvavel(itens.map(({ funcionarioId }) => funcionarioId))
    // The suggestion arrives after a wait, so the functional update looks at the value of that
    // moment: a date typed meanwhile stays, and only an empty field takes the suggestion.
    setUltimoDia(escrito => escrito || provavel)
  }

  // The order matters: a closed month stops everything before the field errors are raised, then
  // the past days must be accepted, and the last-day question comes at the end, when nothing else
  // can refuse locally. Each early return leaves the window open with nothing written.
  async function aplicar() {
    const noMesFechado = avisoDoMesFechado(diaFechado ?? '', true)
    setErro(noMesFechado || '')
    if (noMesFechado || cobrarErros()) return
    if (passado && passado.chave !== confirmado) return setErro(CONFIRME_O_PASSADO)
    if (mudanca.encerrar && !(await confirmarOUltimoDia(ultimoDia, pessoas))) return
    // Stores the very object in use, so the pedido and plano memos see no change and the preview
    // does not move.
    setAoGravar(cadastros)
    const desfecho = await aplicarLote(pedido, plano, motivo)
    // An undefined recusa means success, and the records stay frozen while the parent takes over.
    // A refusal is shown and the freeze lifted, so the plan is computed again from the live
    // records.
    if (desfecho.recusa === undefined) return aoAplicar(desfecho.lote)
    setRecusa(desfecho.recusa)
    setAoGravar(null)
  }

  return (
    <Janela
      open
      size="xl"
      title="Alterar em lote"
      subtitulo={pluralizar(pedido.ids.size, 'lotação marcada', 'lotações marcadas')}
      aoFechar={aoFechar}
      footer={<ErroNoRodape erro={erro} />}
      principal={{
        rotulo: itens.length ? `Aplicar em ${pluralizar(itens.length, 'lotação', 'lotações')}` : 'Aplicar',
        gravando: !!aoGravar,
        disabled: !itens.length,
        aoClicar: aplicar,
      }}
    >
      <div className="grid gap-6 lg:grid-cols-2">
        <div className="flex min-w-0 flex-col gap-3">
          <CartoesDeEscolha rotulo="O que fazer" opcoes={TIPOS} valor={tipo} aoMudar={escolher} />
          {tipo === 'encerrar' && (
            <CampoDoUltimoDia valor={ultimoDia} aoMudar={setUltimoDia} erro={erros.ultimoDia} className="w-56" />
          )}
          {tipo === 'edicao' && <CamposDaMudanca mudanca={edicao} mudar={mudar} cadastros={cadastros} hoje={hoje} />}
        </div>
        <div className="flex min-w-0 flex-col gap-3">
          <CampoForm label="Motivo" required error={erros.motivo}>
            <CampoTexto value={motivo} maxLength={MAXIMO_DO_MOTIVO} aoMudar={setMotivo} />
          </CampoForm>
          {valePorData(mudanca) && (
            <CampoValeAPartirDe
              valor={edicao.aPartirDe ?? ''}
              aoMudar={aPartirDe => mudar({ aPartirDe })}
              hoje={hoje}
              mudaDePosto={mudanca.postoId !== undefined}
            />
          )}
          {efeito && !diaFechado && <NotaDoFormulario>{efeito}</NotaDoFormulario>}
          <AvisoDoMesFechado dia={diaFechado} />
          {passado && !diaFechado && (
            <ConfirmacaoDosDiasPassados
              resumo={passado}
              confirmadoChave={confirmado}
              aoConfirmar={confirmar}
              motivoDaDuvida={passado.janela.de < `${hoje.slice(0, 7)}-01` ? motivoDaDuvida : null}
            />
          )}
          {recusa && (
            <div role="alert" ref={trazerAVista}>
              <NotaDoFormulario tom="erro">{recusa}</NotaDoFormulario>
            </div>
          )}
          {plano.erro && (
            <NotaDoFormulario tom={plano.erro === SEM_MUDANCA ? 'neutro' : 'erro'}>{plano.erro}</NotaDoFormulario>
          )}
          <PessoasDoLote grave titulo="Barradas" pessoas={plano.bloqueados} />
          {postoBarrado && (
            <EscalarPorEmergencia
              travas={plano.bloqueados.flatMap(({ travas }) => travas ?? [])}
              contexto={cadastros.contextoDe(postoBarrado)}
            />
          )}
          <PessoasDoLote titulo="O que muda" pessoas={itens} />
          <PessoasDoLote titulo="Ficam de fora" pessoas={plano.pulados} />
        </div>
      </div>
    </Janela>
  )
}
