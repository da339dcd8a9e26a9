/*
 * Edits one proposal, new or stored, from its draft to its sending. The form lives in `rascunho`;
 * each render lays it over the stored proposal, and from that come the price and then `montada`,
 * which feeds the sections, the summary and the menu. Sections change the form only through
 * `mudar`. Saving, sending and comparing all pass through `guardar`, so the server and the
 * comparator work from what is on the screen. Sending saves first, because the server prices the
 * stored draft and compares it with the total shown here.
 */
import { ArrowLeft } from 'lucide-react'
import { useMemo, useState } from 'react'
import type { Oportunidade } from '@/cadastro/clientes/lead/tipos'
import { diaBr } from '@/data/calendario/textos'
import { TELAS_DOS_CAMPOS } from '@/data/contador/mapeamentos'
import { useTravaDosCampos } from '@/data/contador/useTravaDosCampos'
import { deleteItem } from '@/data/gravacao/itens'
import { formatarCentavos } from '@/data/texto/dinheiro'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { useToast } from '@/data/ui/avisos/toasts'
import { useGravacao } from '@/data/ui/avisos/useGravacao'
import { cobrarCampoSemValor } from '@/data/ui/formulario/camposSemValor'
import { useErrosDoFormulario } from '@/data/ui/formulario/useErrosDoFormulario'
import { useEsperaDaRede } from '@/data/ui/formulario/useEsperaDaRede'
import { useRascunho } from '@/data/ui/formulario/useRascunho'
import { pedirConfirmacao } from '@/data/ui/janelas/perguntas'
import { usePerguntaAoSair } from '@/data/ui/janelas/usePerguntaAoSair'
import { Botao } from '@/data/ui/pagina/Botao'
import { Pagina, TituloDaPagina } from '@/data/ui/pagina/Pagina'
import { useAuth } from '@/sessao/contexto'
import { atorPode } from '@/sessao/permissoes/ator'
import { FaixaDaCentral } from '@/shell/contador/FaixaDaCentral'
import { useNavegar } from '@/shell/inicio/navegar'
import { PainelDoCliente } from '../../aceite/PainelDoCliente'
import { enderecoDoComparador } from '../../comparar/levarParaAProposta'
import { regimeDoPreco } from '../../precos/parametros'
import { avisoDoRegime } from '../avisosFiscais'
import { SEM_NUMERO } from '../dadosDoDocumento'
import { comecarProposta, escolherEmpresa, regimeAoGravar } from '../empresaDaProposta'
import { foiAceita } from '../leituraDaProposta'
import { aplicarModelo, type ModeloDeProposta } from '../modelosDeProposta'
import { duplicarProposta } from '../novaProposta'
import { type PropostaComPreco, precificarProposta } from '../precoDaProposta'
import {
  abrirProposta,
  criarClienteDaProposta,
  enviarProposta,
  errosDaProposta,
  type FormularioDaProposta,
  salvarRascunho,
} from '../salvarProposta'
import type { Proposta } from '../tipos'
import { JanelaDoRascunhoDaIa } from './JanelaDoRascunhoDaIa'
import { MenuDaProposta } from './MenuDaProposta'
import { ResumoDaProposta, ValorAceito } from './ResumoDaProposta'
import { SecaoDoCliente } from './SecaoDoCliente'
import { SecaoDoQueOClienteLe } from './SecaoDoQueOClienteLe'
import { SecaoDosEquipamentos } from './SecaoDosEquipamentos'
import { SecaoDosPostos } from './SecaoDosPostos'
import { SecaoDosTributos } from './SecaoDosTributos'
import { type FontesDaProposta, montarProposta } from './useFontesDaProposta'

/** O que chega de outro lugar (um lead, o comparador, outra proposta) por cima da que se abre. */
export interface Trazido {
  /**
   * Only the fields present here replace those of the opened form.
   */
  mudanca: Partial<FormularioDaProposta>
  /**
   * Shown above the sections until another model or another set of changes replaces them.
   */
  avisos: string[]
}

interface Props {
  /** Nula para começar uma. */
  guardada: Proposta | null
  /** O que pôr, ao abrir, por cima do que a proposta já tem. */
  trazer: (aberta: FormularioDaProposta, regimeTravado: boolean) => Trazido | null
  fontes: FontesDaProposta
  leads: readonly Oportunidade[]
  aoVoltar: () => void
  /** A que acabou de ganhar um id. */
  aoGravarNova: (id: string) => void
  aoDuplicar: (trazido: Trazido) => void
}

/**
 * Acceptance is tested first and wins over everything else. A proposal without `valores` was never
 * sent and shows nothing.
 */
function Situacao({ proposta }: { proposta: Proposta }) {
  if (foiAceita(proposta))
    return (
      <Aviso gravidade="certo">
        {proposta.aceite?.nome ? `${proposta.aceite.nome} aceitou esta proposta.` : 'O cliente aceitou esta proposta.'}{' '}
        Para mandar outra, use "Duplicar".
      </Aviso>
    )
  // The amount and day shown are those recorded by the send, not today's price, since that is what
  // the client reads.
  const { valores, status } = proposta
  if (!valores) return null
  return (
    <Aviso gravidade="info">
      {status === 'Recusada' ? 'O cliente recusou esta proposta. ' : ''}
      {`O cliente lê o que foi enviado em ${diaBr(valores.enviadaEm)}, por ${formatarCentavos(valores.totalMensalCentavos)} ao mês. O que mudar aqui só chega a ele com um novo envio.`}
    </Aviso>
  )
}

/** A mesma parte enquanto não muda nada dela: quem escreve um texto não espera por contas. */
function useParteDoPreco(form: FormularioDaProposta): PropostaComPreco {
  const { itens, estrutura, prazoContratoMeses, inicioVigencia, regime, modoTributo, descontoPct, convencao } = form
  // Only the convention's id enters the memo, so a new convention object with the same id does not
  // cause a new price.
  const id = convencao?.id
  return useMemo(
    () => ({
      itens,
      estrutura,
      prazoContratoMeses,
      inicioVigencia,
      regime,
      modoTributo,
      descontoPct,
      convencao: { id },
    }),
    [itens, estrutura, prazoContratoMeses, inicioVigencia, regime, modoTributo, descontoPct, id],
  )
}

/**
 * With `guardada` null the editor starts a new proposal, and nothing is written until a save, a
 * send or a comparison.
 */
export function EditorDaProposta({ guardada, trazer, fontes, leads, aoVoltar, aoGravarNova, aoDuplicar }: Props) {
  const { ator } = useAuth()
  const notify = useToast()
  const navegar = useNavegar()
  const { gravar, gravando } = useGravacao()
  const espera = useEsperaDaRede(gravando)
  // The lock on accounting fields is also used below to decide how the regime of a new proposal is
  // chosen.
  const trava = useTravaDosCampos('propostas', null, guardada)
  const { clientes, empresas, regras } = fontes
  const cadastros = { empresas, regras, regimeTravado: trava.travado('regime') }
  // The form opens from the stored proposal, or from a new one begun with the company and rules at
  // hand.
  const rascunho = useRascunho(() => abrirProposta(guardada ?? comecarProposta(cadastros)))
  const [avisos, setAvisos] = useState<readonly string[]>([])
  // The initialiser runs once, on opening, so what was brought from elsewhere is not applied again
  // on later renders.
  const [porTrazer, setPorTrazer] = useState(() => trazer(rascunho.form, cadastros.regimeTravado))
  const [comIa, setComIa] = useState(false)
  const { form } = rascunho
  // The change is applied to the latest form and not to the one of this render, so two calls in a
  // row add up instead of the second undoing the first.
  const mudar = (mudanca: Partial<FormularioDaProposta>) => rascunho.mudar(atual => ({ ...atual, ...mudanca }))
  // This runs during the render, before the sections are shown. Clearing `porTrazer` comes with
  // the change itself; without it each render would apply the same change again.
  if (porTrazer) {
    setPorTrazer(null)
    setAvisos(porTrazer.avisos)
    mudar(porTrazer.mudanca)
  }
  // Sem nada por salvar, mostra o que está guardado: o envio faz o preço com o que um colega mudou enquanto isso.
  const oGuardado = useMemo(() => guardada && abrirProposta(guardada), [guardada])
  // Unsaved edits are never replaced, and neither is a form about to receive brought changes. The
  // last condition keeps the form from restarting on every render when nothing differs.
  if (oGuardado && !porTrazer && !rascunho.alterado && rascunho.difereDoSalvo(oGuardado)) rascunho.recomecar(oGuardado)

  // The form wins over the stored fields; what the form does not hold, such as the id, comes from
  // `guardada`. A new proposal has an empty id until it is saved.
  const proposta: Proposta = useMemo(
    () => ({ ...(guardada ?? { id: '', status: 'Rascunho' }), ...form }),
    [guardada, form],
  )
  // A new proposal is priced with the regime it would be saved with, so the first save does not
  // change the price on the screen. The new object made here on each render does no harm, because
  // the hook compares the fields and not the object.
  const doPreco = useParteDoPreco(guardada ? form : { ...form, regime: regimeAoGravar(form, cadastros) })
  // The price and the assembled document are separate memos: typing a text rebuilds `montada` but
  // leaves the price alone.
  const preco = useMemo(() => precificarProposta(doPreco, fontes.regras), [doPreco, fontes.regras])
  const montada = useMemo(() => montarProposta(proposta, preco, fontes), [proposta, preco, fontes])
  const { erros, cobrarErros } = useErrosDoFormulario(() => errosDaProposta(form))
  const { abaixo, marca, dados } = montada
  // Without a signed-in actor the answer is no.
  const pode = (acao: string) => !!ator && atorPode(ator, acao)
  // A first save inserts and later ones edit, so the permission asked for depends on whether there
  // is a stored proposal.
  const podeSalvar = pode(guardada ? 'editar' : 'inserir')
  // Null both when the proposal has no lead and when its lead is not in the list received.
  const lead = leads.find(({ id }) => id === form.oportunidadeId) ?? null

  usePerguntaAoSair({
    alterada: rascunho.alterado,
    salvando: gravando,
    // Leaving means that the `proposta` parameter no longer names this record. On a new one,
    // '?proposta=nova' is still here and '?proposta=p' is not.
    saiDoRegistro: ({ search }) => new URLSearchParams(search).get('proposta') !== (guardada?.id ?? 'nova'),
  })

  // Hands over both the form as last saved and the form of now. The draft is marked as saved only
  // after the write succeeds, so a failure keeps the edits pending. Errors are left to the
  // caller's `gravar`.
  async function guardar(): Promise<string> {
    const id = await salvarRascunho({ guardada, aoAbrir: rascunho.salvo, form, clientes, abaixo })
    rascunho.marcarSalvo()
    return id
  }

  async function salvar() {
    // Each check shows its own problems and returns true when it finds some; the second is made
    // only if the first finds none.
    if (cobrarErros() || cobrarCampoSemValor(null)) return
    const salvou = await gravar(async () => {
      await guardar()
      return 'Rascunho salvo.'
    }, 'salvar a proposta')
    // The page is left only after a successful save; otherwise the user stays with the form as it
    // was.
    if (salvou) aoVoltar()
  }

  async function enviar() {
    if (cobrarErros()) return
    const { resultado, negociacao } = preco
    // The server refuses the same case. Checking here as well answers before anything is saved.
    if (!resultado.completo || !resultado.linhas.length) {
      notify('Resolva as pendências antes de enviar.', 'error')
      return
    }
    // When there is no warning about the regime, no question is asked and the send goes on.
    const doRegime = avisoDoRegime(preco.parametros, montada.empresa)
    const confirmado =
      !doRegime ||
      (await pedirConfirmacao({
        titulo: 'Enviar com os tributos de outro regime?',
        tom: 'atencao',
        mensagem: doRegime,
        confirmar: 'Enviar assim mesmo',
        cancelar: 'Voltar e conferir',
      }))
    if (!confirmado) return
    // Declared outside the callback so it survives a failed send: `guardar` may have created the
    // proposal before the server refused it, and the new id is still needed below.
    let id = guardada?.id
    await gravar(async () => {
      id = await guardar()
      // The total is the one of the render the user clicked on. If the rules or the stored data
      // give another price by then, the server refuses the send.
      const { leadParado } = await enviarProposta({ id, totalCentavos: negociacao.precoNegociadoCentavos })
      // A lead that did not move is told apart from a failed send: the proposal is already sent,
      // so the callback goes on to its success message.
      if (leadParado)
        notify(
          `A proposta foi gravada, mas o lead não andou no funil: ${leadParado}. Mova-o à mão em CRM & Vendas.`,
          'error',
        )
      return 'Pronta para enviar — o valor ficou congelado.'
    }, 'enviar a proposta')
    // Recusado o envio, o rascunho já está guardado: continua-se nele.
    if (!guardada && id) aoGravarNova(id)
  }

  /** O comparador traz os postos de volta a esta proposta: por isso ela se guarda antes. */
  async function comparar() {
    // The same two checks as in saving, since the proposal is stored before leaving for the
    // comparator.
    if (cobrarErros() || cobrarCampoSemValor(null)) return
    let id = ''
    const salvou = await gravar(async () => {
      id = await guardar()
      return ''
    }, 'salvar a proposta')
    const { parametros } = preco
    // The regime goes along only when the taxes are calculated; in other modes it is left
    // undefined and the comparator receives none.
    const cenario = {
      empresa: form.empresaId,
      regime: parametros.modoTributo === 'calculado' ? regimeDoPreco(parametros) : undefined,
      convencao: form.convencao?.id,
      contrato: form.inicioVigencia,
      prazo: form.prazoContratoMeses,
    }
    // Going only after the save ensures that the id in the address belongs to a stored proposal,
    // even when it was new a moment ago.
    if (salvou) void navegar(enderecoDoComparador(id, cenario))
  }

  // Creates the client at once, but the link to it stays in the form until the proposal is saved.
  const criarCliente = () =>
    gravar(async () => {
      const cliente = await criarClienteDaProposta(form.clienteNome ?? '', lead, clientes)
      // With no client returned, the form is left as it is.
      if (!cliente) return null
      // Id and name change together, so the form does not show one client while pointing to
      // another.
      mudar({ clienteId: cliente.id, clienteNome: cliente.nome })
      return cliente.frase
    }, 'criar o cliente')

  // The model is fitted to the roles configured now. Its warnings replace the ones on the screen,
  // which referred to what was brought before.
  function usarModelo(modelo: ModeloDeProposta) {
    const aplicado = aplicarModelo(modelo, regras.config.cargos)
    mudar(aplicado.mudanca)
    setAvisos(aplicado.avisos)
  }

  function duplicar() {
    notify('Cópia aberta como rascunho — nada foi gravado ainda.')
    // The copy is made from `proposta`, so it includes edits not yet saved. It travels as brought
    // changes, which the parent lays over a newly opened proposal.
    aoDuplicar({ mudanca: abrirProposta(duplicarProposta(proposta, regras.dia)), avisos: [] })
  }

  async function excluir() {
    // A new proposal has nothing stored to delete.
    if (!guardada) return
    const sim = await pedirConfirmacao({
      titulo: 'Excluir esta proposta?',
      tom: 'perigo',
      detalhes: [{ rotulo: 'Cliente', valor: guardada.clienteNome || 'sem cliente' }],
      aviso: 'Não dá para desfazer.',
      confirmar: 'Excluir a proposta',
      cancelar: 'Manter',
    })
    if (!sim) return
    const excluiu = await gravar(async () => {
      await deleteItem('propostas', guardada.id)
      // Marking the draft as saved keeps the question about unsaved changes from appearing on the
      // way out of a proposal that no longer exists.
      rascunho.marcarSalvo()
      return 'Proposta excluída.'
    }, 'excluir a proposta')
    if (excluiu) aoVoltar()
  }

  // A draft that was never sent has no number, so the placeholder is shown.
  const numero = guardada?.numero || SEM_NUMERO
  // O preço de hoje já não é o dela.
  const valorAceito = guardada && foiAceita(guardada) ? guardada.valores : undefined
  // Once accepted, the side panel and the footer show the accepted amount, and sending is disabled
  // while saving is not. Sending also needs the right to edit, even for a new proposal, because
  // the server asks for it. Choosing a company changes only its id on a stored proposal; on a new
  // one it goes through `escolherEmpresa`, which also takes the rules and the regime lock into
  // account.
  return (
    <Pagina>
      <Botao
        variante="fantasma"
        className="-mb-2 -ml-3.5 self-start"
        icone={<ArrowLeft aria-hidden size={16} />}
        onClick={aoVoltar}
      >
        Propostas
      </Botao>
      <TituloDaPagina
        titulo={guardada ? dados.clienteNome : 'Nova proposta'}
        subtitulo={guardada ? `Proposta ${numero} · ${guardada.status}` : 'Nada foi gravado ainda.'}
        acoes={
          <MenuDaProposta
            guardada={guardada}
            montada={montada}
            aoDuplicar={duplicar}
            aoExcluir={pode('excluir') ? () => void excluir() : null}
          />
        }
      />
      <FaixaDaCentral alcance="propostas" tela={TELAS_DOS_CAMPOS.propostas} />
      {guardada && <Situacao proposta={guardada} />}
      {guardada && (
        <PainelDoCliente
          proposta={guardada}
          cliente={clientes.find(({ id }) => id === guardada.clienteId)}
          empresa={montada.empresa}
          clienteIdDoLead={lead?.clienteId}
          marca={{ empresa: marca.empresa, cor: marca.cor ?? null, sublinha: marca.sublinha ?? null }}
        />
      )}
      {avisos.map(aviso => (
        <Aviso key={aviso}>{aviso}</Aviso>
      ))}
      <div className="grid items-start gap-4 lg:grid-cols-[minmax(0,1fr)_20rem]">
        <div className="flex min-w-0 flex-col gap-4">
          <SecaoDoCliente
            form={form}
            mudar={mudar}
            escolherEmpresa={empresaId => mudar(guardada ? { empresaId } : escolherEmpresa(form, empresaId, cadastros))}
            erros={erros}
            clientes={clientes}
            empresas={empresas}
            leads={leads}
            criarCliente={pode('inserir') ? () => void criarCliente() : undefined}
            criando={gravando}
          />
          <SecaoDosPostos
            form={form}
            mudar={mudar}
            cargos={regras.config.cargos}
            aplicarModelo={usarModelo}
            comparar={podeSalvar ? () => void comparar() : undefined}
          />
          <SecaoDosEquipamentos form={form} mudar={mudar} />
          <SecaoDosTributos
            form={form}
            doPreco={doPreco}
            mudar={mudar}
            montada={montada}
            regras={regras}
            trava={trava}
          />
          <SecaoDoQueOClienteLe
            form={form}
            mudar={mudar}
            montada={montada}
            convencoes={fontes.convencoesDeHoje}
            modelosDeTexto={fontes.textosGuardados}
            modelosDeApresentacao={fontes.modelosDeApresentacao}
            pedirRascunho={() => setComIa(true)}
          />
        </div>
        <aside aria-label="Resumo" className="lg:sticky lg:top-4">
          {valorAceito ? (
            <ValorAceito valores={valorAceito} />
          ) : (
            <ResumoDaProposta form={form} montada={montada} mudar={mudar} />
          )}
        </aside>
      </div>
      <div className="sticky bottom-0 z-10 -mx-4 -mb-4 flex flex-wrap items-center justify-end gap-2 border-t border-slate-200 bg-white px-4 py-3 sm:-mx-6 sm:-mb-5 sm:px-6">
        <p className="mr-auto text-sm text-slate-600 max-sm:w-full">
          <b className="text-base text-slate-900 tabular-nums">
            {formatarCentavos(valorAceito?.totalMensalCentavos ?? preco.negociacao.precoNegociadoCentavos)}
          </b>{' '}
          por mês{valorAceito && ' · Valor aceito'}
          <span role="status" className="block">
            {espera}
          </span>
        </p>
        <Botao variante="secundario" disabled={gravando || !podeSalvar} onClick={() => void salvar()}>
          {guardada?.papelEnviado ? 'Salvar sem enviar' : 'Salvar rascunho'}
        </Botao>
        <Botao
          disabled={gravando || !podeSalvar || !pode('editar') || (!!guardada && foiAceita(guardada))}
          onClick={() => void enviar()}
        >
          {guardada?.papelEnviado ? 'Enviar de novo' : 'Enviar proposta'}
        </Botao>
      </div>
      {comIa && (
        <JanelaDoRascunhoDaIa
          form={form}
          montada={montada}
          fontes={fontes}
          aoFechar={() => setComIa(false)}
          aoAplicar={({ abertura, textos, ...modelos }) => {
            // An empty opening from the AI keeps the current one. Texts are merged block by block:
            // with blocks A and B in the form and a new B in the draft, A stays and B is replaced.
            // What else came from the window goes into the form as it is.
            mudar({ ...modelos, ...(abertura && { abertura }), textos: { ...form.textos, ...textos } })
            setComIa(false)
          }}
        />
      )}
    </Pagina>
  )
}
