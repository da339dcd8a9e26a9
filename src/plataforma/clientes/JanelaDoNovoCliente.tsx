/*
 * Runs the dialog that creates a client, from typed fields through a final check to the creation
 * itself. A single form state feeds the fields, the browser draft, the availability question and
 * conferirNovoCliente. Continuing checks the current step; creating checks again through
 * etapaDoErro and returns to the step at fault. The draft is forgotten only after criarNovoCliente
 * succeeds, so a failed attempt can be repeated with the same form.
 */
import { noServidor } from '@nuvem/cliente/funcoes'
import { useEffect, useState } from 'react'
import { useLeitura } from '@/data/leituras/useLeitura'
import { emailValido } from '@/data/texto/email'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { useToast } from '@/data/ui/avisos/toasts'
import { useGravacao } from '@/data/ui/avisos/useGravacao'
import { type ErrosPorCampo, primeiroErro } from '@/data/ui/formulario/errosPorCampo'
import { irAoPrimeiroErro } from '@/data/ui/formulario/useErrosDoFormulario'
import { Janela } from '@/data/ui/janelas/Janela'
import { pedirConfirmacao } from '@/data/ui/janelas/perguntas'
import { useDigitando } from '@/data/ui/listas/useDigitando'
import { Botao } from '@/data/ui/pagina/Botao'
import { EtapaDaEmpresa, EtapaDoAcesso } from './CamposDoNovoCliente'
import { type ClienteCriado, criarNovoCliente } from './criarNovoCliente'
import { EtapasDoNovoCliente } from './EtapasDoNovoCliente'
import {
  conferirNovoCliente,
  type DisponibilidadeDoNovoCliente,
  ETAPAS,
  type EtapaDoNovoCliente,
  ehCodigoDeCliente,
  etapaDoErro,
  type FormularioDoNovoCliente,
  formularioVazio,
} from './formularioDoNovoCliente'
import {
  esquecerRascunhoDoNovoCliente,
  guardarRascunhoDoNovoCliente,
  lerRascunhoDoNovoCliente,
} from './rascunhoDoNovoCliente'

const clienteNovoDisponivel =
  noServidor<typeof import('./servidor/clienteNovoDisponivel.funcao')>('clienteNovoDisponivel')
/**
 * Used whenever there is no answer: still typing, nothing worth asking, or a failed read. Being a
 * constant, it keeps the same reference between renders.
 */
const NAO_SE_SABE: DisponibilidadeDoNovoCliente = {}

/** Pergunta ao servidor quando a pessoa para de digitar; sem resposta, quem decide é a criação. */
function useDisponibilidade({ orgId, adminEmail, criacaoId }: FormularioDoNovoCliente) {
  // A part that is not yet valid goes as an empty string. With a valid code and an unfinished
  // email, only the code is asked about, and further typing in the email leaves the key unchanged
  // until it becomes valid.
  const pedido = {
    orgId: ehCodigoDeCliente(orgId) ? orgId : '',
    email: emailValido(adminEmail) ? adminEmail.trim() : '',
    criacaoId,
  }
  // pedido is a new object on each render; as text it is compared by content, so the key changes
  // only when a value does.
  const chave = JSON.stringify(pedido)
  const perguntar = !useDigitando(chave) && !!(pedido.orgId || pedido.email)
  const { atual } = useLeitura(perguntar ? chave : null, () => clienteNovoDisponivel(pedido))
  return atual?.valor ?? NAO_SE_SABE
}

/**
 * Reads the same form that criar hands to criarNovoCliente, so what is confirmed here is what gets
 * sent.
 */
const Conferencia = ({ form }: { form: FormularioDoNovoCliente }) => (
  <dl className="grid grid-cols-[auto_1fr] gap-x-6 gap-y-2 text-sm">
    {[
      ['Empresa', form.semCnpj ? 'Ainda sem CNPJ' : `${form.razaoSocial} · ${form.cnpj}`],
      ['No sistema', form.nomeDoAmbiente],
      ['Código do ambiente', form.orgId],
      ['Quem administra', `${form.adminNome} · ${form.adminEmail}`],
      ['Implantação', form.iniciarImplantacao ? 'Começa agora, por links' : 'Depois, na ficha do cliente'],
    ].map(([rotulo, valor]) => (
      <div key={rotulo} className="contents">
        <dt className="text-slate-600">{rotulo}</dt>
        <dd className="min-w-0 break-words text-slate-900">{valor}</dd>
      </div>
    ))}
  </dl>
)

const pedirParaRecomecar = () =>
  pedirConfirmacao({
    titulo: 'Começar de novo?',
    mensagem: 'O que você já digitou deste cliente se perde.',
    tom: 'atencao',
    confirmar: 'Começar de novo',
    cancelar: 'Voltar',
  })

interface Props {
  aoFechar: () => void
  aoCriar: (feito: ClienteCriado) => void
}

export function JanelaDoNovoCliente({ aoFechar, aoCriar }: Props) {
  const notificar = useToast()
  // The initialiser runs on mount, not on each render. The object is kept because the draft effect
  // below compares against it to tell an untouched form from an edited one.
  const [aoAbrir] = useState(() => lerRascunhoDoNovoCliente() ?? formularioVazio())
  const [form, mudar] = useState(aoAbrir)
  const [etapa, setEtapa] = useState<EtapaDoNovoCliente>('empresa')
  // An object, not just the step's name: each failed attempt makes a new reference, so the effect
  // below runs again even when the same step fails twice. Setting an equal string would change
  // nothing for React.
  const [cobrada, setCobrada] = useState<{ etapa: EtapaDoNovoCliente } | null>(null)
  const [erro, setErro] = useState('')
  const { gravar, gravando } = useGravacao({ mostrarErro: setErro })
  const disponibilidade = useDisponibilidade(form)
  // Has to be an effect: the marked errors reach the page only after the render that follows
  // cobrar.
  useEffect(() => {
    if (cobrada) irAoPrimeiroErro()
  }, [cobrada])
  // Compares references, so opening and closing the dialog untouched writes no draft.
  useEffect(() => {
    if (form !== aoAbrir) guardarRascunhoDoNovoCliente(form)
  }, [form, aoAbrir])

  const posicao = ETAPAS.findIndex(({ id }) => id === etapa)

  async function recomecar() {
    if (!(await pedirParaRecomecar())) return
    esquecerRascunhoDoNovoCliente()
    mudar(formularioVazio())
    // Without this, a first step that had already been charged would come back blank with its
    // errors marked.
    setCobrada(null)
    setErro('')
    setEtapa('empresa')
  }
  // Both states must name the same step, because erros is filled only when cobrada.etapa equals
  // etapa. That lets criar send the person back to an earlier step with its errors showing.
  function cobrar(onde: EtapaDoNovoCliente) {
    setEtapa(onde)
    setCobrada({ etapa: onde })
    notificar(primeiroErro(conferirNovoCliente(form, onde, disponibilidade)), 'error')
  }
  function avancar() {
    if (primeiroErro(conferirNovoCliente(form, etapa, disponibilidade))) return cobrar(etapa)
    // A following step must exist: the button that calls this is replaced on 'conferir', where
    // criar takes over.
    setEtapa(ETAPAS[posicao + 1]!.id)
  }
  async function criar() {
    // Looks for errors again although each step was checked on the way, since an availability
    // answer may arrive after its step was passed.
    const falta = etapaDoErro(form, disponibilidade)
    if (falta) return cobrar(falta)
    await gravar(async () => {
      // The order matters: if this throws, the two lines after it are skipped, so the draft
      // survives and the parent is not told of a client.
      const feito = await criarNovoCliente(form)
      esquecerRascunhoDoNovoCliente()
      aoCriar(feito)
      return ''
    }, 'criar o cliente')
  }

  // Recomputed from the live form on each render, so a mark disappears once its field passes. A
  // step that was not the last one charged shows no marks.
  const erros: ErrosPorCampo<keyof FormularioDoNovoCliente> =
    cobrada?.etapa === etapa ? conferirNovoCliente(form, etapa, disponibilidade) : {}
  const daEtapa = { form, erros, mudar }
  return (
    <Janela
      open
      size="xl"
      title="Novo cliente"
      subtitulo="O que você digita fica guardado neste navegador até o cliente ser criado."
      // O rascunho fica: fechar não perde nada.
      alterada={false}
      salvando={gravando}
      aoFechar={aoFechar}
      footer={
        <>
          <Botao variante="fantasma" className="mr-auto" disabled={gravando} onClick={recomecar}>
            Começar de novo
          </Botao>
          {posicao > 0 && (
            <Botao variante="secundario" disabled={gravando} onClick={() => setEtapa(ETAPAS[posicao - 1]!.id)}>
              Voltar
            </Botao>
          )}
          {etapa === 'conferir' ? (
            <Botao disabled={gravando} onClick={criar}>
              {gravando ? 'Criando…' : 'Criar cliente'}
            </Botao>
          ) : (
            <Botao onClick={avancar}>Continuar</Botao>
          )}
        </>
      }
    >
      <div className="flex flex-col gap-6">
        <EtapasDoNovoCliente etapa={etapa} irPara={setEtapa} />
        {etapa === 'empresa' && <EtapaDaEmpresa {...daEtapa} />}
        {etapa === 'acesso' && <EtapaDoAcesso {...daEtapa} />}
        {etapa === 'conferir' && <Conferencia form={form} />}
        {erro && (
          <Aviso gravidade="impede" papel="alert">
            {erro} Se a internet caiu, toque em Criar cliente de novo: ele continua de onde parou.
          </Aviso>
        )}
      </div>
    </Janela>
  )
}
