/*
 * Lets the team set what a sealed PDF may still have changed and configure the cloud certificate
 * providers. The outer component holds the situation, which comes first from a reading and then
 * from the server's answer to whichever save came last. Both children receive `setSalva` and pass
 * it a complete situation, so one save refreshes the text, the table and the open form's data
 * together. The provider form works on its own copy of the fields and closes only after a
 * successful save.
 */
import { useState } from 'react'
import { CONTA_DO_GOVERNO } from '@/assinaturas/envelope/governo'
import { DOC_MDP, type DocMdp } from '@/assinaturas/selar/docMdp'
import { diaBr } from '@/data/calendario/textos'
import { useLeitura } from '@/data/leituras/useLeitura'
import { useGravacao } from '@/data/ui/avisos/useGravacao'
import { CampoForm } from '@/data/ui/formulario/CampoForm'
import { CampoTexto } from '@/data/ui/formulario/CampoTexto'
import { ErroComTentar } from '@/data/ui/formulario/ErroComTentar'
import { LinhaDeMarcar, NotaDoFormulario } from '@/data/ui/formulario/linhas'
import { Selecao } from '@/data/ui/formulario/Selecao'
import { GradeDoFormulario } from '@/data/ui/formulario/secoes'
import { useErrosDoFormulario } from '@/data/ui/formulario/useErrosDoFormulario'
import { type Coluna, DataTable } from '@/data/ui/listas/DataTable'
import { Botao } from '@/data/ui/pagina/Botao'
import { Cartao, CartaoTitulo } from '@/data/ui/pagina/Cartao'
import { Esqueleto } from '@/data/ui/pagina/Esqueleto'
import { mensagemDeErro } from '@/sessao/erros/frases'
import { pedirAosProvedores } from './chamadas'
import {
  type AmbienteDoProvedor,
  errosDoProvedor,
  type FormularioDoProvedor as Formulario,
  type ProvedorDeNuvem,
  type SituacaoDosProvedores,
  situacaoDoProvedor,
} from './provedores'

const AMBIENTES: Record<AmbienteDoProvedor, string> = {
  homologacao: 'Homologação (testes)',
  producao: 'Produção',
}

/**
 * Without the official list its sentence is dropped, as `filter(Boolean)` removes the empty entry.
 * The return address always yields a sentence: either the address itself or a notice that it is
 * missing.
 */
const textoDaLista = ({ lpsc, retorno }: SituacaoDosProvedores) =>
  [
    lpsc &&
      `Lista oficial do ITI de ${diaBr(lpsc.emitidaEm)} (assinada por ${lpsc.assinadaPor}; próxima prevista para ${diaBr(lpsc.proxima)}).`,
    retorno
      ? `Endereço de volta para cadastrar no provedor: ${retorno}`
      : 'Falta o endereço público deste servidor (ajuste ENDERECO_PUBLICO): sem ele, o provedor não tem para onde devolver quem assina.',
  ]
    .filter(Boolean)
    .join(' ')

/** Onde as pessoas guardam o certificado delas, e o que a plataforma tem em cada provedor. */
export function ProvedoresDeAssinatura() {
  const [vez, setVez] = useState(0)
  // Null until something is saved. From then on it takes precedence over the reading, so the
  // change appears without asking the server again.
  const [salva, setSalva] = useState<SituacaoDosProvedores | null>(null)
  // Holds the id and not the provider, so that the open form is looked up in the newest situation
  // instead of keeping an old object.
  const [aberto, setAberto] = useState('')
  const { atual } = useLeitura(String(vez), () => pedirAosProvedores({ acao: 'situacao' }))
  const situacao = salva ?? atual?.valor
  // Tested before `situacao`, so a failed reading shows the retry screen and not an endless
  // skeleton.
  if (atual?.erro)
    return (
      <ErroComTentar
        mensagem={`Não consegui ler: ${mensagemDeErro(atual.erro, 'ler a situação dos provedores')}`}
        aoTentar={() => setVez(vez + 1)}
      />
    )
  if (!situacao) return <Esqueleto linhas={4} altura="h-12" />
  // An id that is not in the list gives undefined, and then no form is drawn.
  const provedor = situacao.pscs.find(({ id }) => id === aberto)
  const colunas: Coluna<ProvedorDeNuvem>[] = [
    { key: 'servico', header: 'Provedor', accessor: ({ servico }) => servico },
    { key: 'empresa', header: 'Empresa', accessor: ({ marca, empresa }) => marca || empresa },
    { key: 'situacao', header: 'Situação aqui', accessor: situacaoDoProvedor },
    {
      key: 'acao',
      header: '',
      align: 'right',
      // Choosing another provider while a form is open swaps it. The form's `key` is the
      // provider's id, so React mounts a new one and anything typed but not saved is dropped;
      // without that key, the first provider's fields would stay under the second one's name.
      render: ({ id }) => (
        <Botao variante="escritorio" onClick={() => setAberto(id)}>
          Configurar
        </Botao>
      ),
    },
  ]
  return (
    <Cartao>
      <CartaoTitulo>Certificado próprio e conta {CONTA_DO_GOVERNO}</CartaoTitulo>
      <p className="text-sm text-slate-700">
        Cada cliente liga estas assinaturas nos ajustes de assinatura dele. Aqui fica o que é da plataforma: o que o
        lacre deixa mudar e os provedores de certificado em nuvem.
      </p>
      <DepoisDoLacre docMdp={situacao.docMdp} aoSalvar={setSalva} />
      <h4 className="mt-4 mb-1 text-sm font-semibold text-slate-900">Certificado em nuvem (PSCs)</h4>
      <p className="mb-3 text-sm break-words text-slate-600">{textoDaLista(situacao)}</p>
      <DataTable
        columns={colunas}
        data={situacao.pscs}
        getRowId={({ id }) => id}
        emptyMessage="A lista oficial dos provedores ainda não foi carregada neste servidor: é o comando npm run tabelas, explicado em docs/operar.md."
      />
      {provedor && (
        <FormularioDoProvedor
          key={provedor.id}
          provedor={provedor}
          aoSalvar={setSalva}
          aoFechar={() => setAberto('')}
        />
      )}
      <NotaDoFormulario className="mt-3">
        Para ligar um provedor: (1) contrato com o provedor para uso por aplicação; (2) cadastro da aplicação nele com o
        endereço de volta acima; (3) o provedor entrega o client_id e o client_secret; (4) digite os dois aqui. Teste
        primeiro em homologação, com uma pessoa que tenha certificado daquele provedor.
      </NotaDoFormulario>
    </Cartao>
  )
}

interface PropsDoLacre {
  docMdp: DocMdp
  /**
   * Expects the complete situation as the server returns it, since the parent replaces its own
   * with this one.
   */
  aoSalvar: (situacao: SituacaoDosProvedores) => void
}

/**
 * Keeps no copy of the choice. The selection shows `docMdp` from the parent, so it moves only once
 * the server has answered, and after a failure it still shows the value in force.
 */
function DepoisDoLacre({ docMdp, aoSalvar }: PropsDoLacre) {
  const { gravar, gravando } = useGravacao()
  const mudar = (escolhido: string) =>
    gravar(async () => {
      aoSalvar(await pedirAosProvedores({ acao: 'docMdp', docMdp: escolhido as DocMdp }))
      return 'Guardado. Vale para os próximos documentos lacrados.'
    }, 'guardar a escolha')
  return (
    <CampoForm
      className="mt-4 max-w-md"
      label="O que se pode mudar num documento lacrado (DocMDP)"
      hint="É o que o leitor de PDF confere no documento final, em todos os ambientes."
    >
      <Selecao value={docMdp} opcoes={DOC_MDP} buscar={false} disabled={gravando} aoEscolher={mudar} />
    </CampoForm>
  )
}

interface PropsDoFormulario {
  provedor: ProvedorDeNuvem
  aoSalvar: (situacao: SituacaoDosProvedores) => void
  aoFechar: () => void
}

function FormularioDoProvedor({ provedor, aoSalvar, aoFechar }: PropsDoFormulario) {
  const { id, servico, empresa, uriBase, segredoGuardado, dicaDoSegredo } = provedor
  // A snapshot taken once, when the form mounts; later changes to `provedor` do not reach it. It
  // goes along with the save so that the server can compare what was on screen at the start with
  // what is sent. The secret begins blank because only a hint of the stored one is available here.
  const [aoAbrir] = useState<Formulario>(() => ({
    ligado: provedor.ligado,
    clientId: provedor.clientId,
    clientSecret: '',
    ambiente: provedor.ambiente,
    uriHomologacao: provedor.uriHomologacao,
  }))
  // Starts equal to the snapshot, which itself is never changed.
  const [form, setForm] = useState(aoAbrir)
  const [erro, setErro] = useState('')
  // The check also receives the stored provider, because what the form must contain can depend on
  // what is already saved, such as a secret.
  const { erros, cobrarErros } = useErrosDoFormulario(() => errosDoProvedor(form, provedor))
  // A failed save is shown inside the form, which stays open.
  const { gravar, gravando } = useGravacao({ mostrarErro: setErro })
  // Merges into the latest state, so two changes made before a redraw both survive.
  const mudar = (mudanca: Partial<Formulario>) => setForm(antes => ({ ...antes, ...mudanca }))
  const salvar = () =>
    gravar(async () => {
      // Enviado, o segredo sai da tela, dê certo ou não.
      mudar({ clientSecret: '' })
      // The snapshot travels under its own key, while the current fields are spread at the top
      // level beside `acao` and `psc`.
      aoSalvar(await pedirAosProvedores({ acao: 'salvar', psc: id, aoAbrir, ...form }))
      // Comes after the answer is handed over. If the request fails, neither step runs: the other
      // fields keep what was typed, and only the secret has to be entered again.
      aoFechar()
      return 'Provedor salvo.'
    }, 'salvar o provedor')
  return (
    <form
      className="my-4 flex flex-col gap-3 rounded-md border border-slate-200 p-4"
      onSubmit={gesto => {
        gesto.preventDefault()
        // The request is sent only when the check reports no errors; otherwise they appear beside
        // their fields.
        if (!cobrarErros()) void salvar()
      }}
    >
      <h4 className="text-sm font-semibold text-slate-900">
        {servico}
        {empresa && ` — ${empresa}`}
      </h4>
      {uriBase && <p className="text-sm break-words text-slate-600">Produção: {uriBase} (da lista do ITI)</p>}
      <GradeDoFormulario>
        <CampoForm label="client_id (o provedor entrega)" error={erros.clientId}>
          <CampoTexto autoComplete="off" value={form.clientId} aoMudar={clientId => mudar({ clientId })} />
        </CampoForm>
        <CampoForm
          label={
            segredoGuardado
              ? `client_secret (guardado ${dicaDoSegredo} — em branco mantém)`
              : 'client_secret (o provedor entrega)'
          }
          error={erros.clientSecret}
        >
          <CampoTexto
            type="password"
            autoComplete="new-password"
            value={form.clientSecret}
            aoMudar={clientSecret => mudar({ clientSecret })}
          />
        </CampoForm>
        <CampoForm label="Ambiente" error={erros.ambiente}>
          <Selecao opcoes={AMBIENTES} value={form.ambiente} aoEscolher={ambiente => mudar({ ambiente })} />
        </CampoForm>
        <CampoForm label="Endereço da API de testes (https)" error={erros.uriHomologacao}>
          <CampoTexto
            inputMode="url"
            placeholder="o provedor informa"
            value={form.uriHomologacao}
            aoMudar={uriHomologacao => mudar({ uriHomologacao })}
          />
        </CampoForm>
      </GradeDoFormulario>
      <LinhaDeMarcar checked={form.ligado} aoMudar={ligado => mudar({ ligado })}>
        Ligado (aparece para quem assina nos ambientes que ligaram a nuvem)
      </LinhaDeMarcar>
      {erro && (
        <p role="alert" className="text-sm text-red-700">
          {erro}
        </p>
      )}
      <div className="flex gap-2">
        <Botao type="submit" disabled={gravando}>
          {gravando ? 'Salvando…' : 'Salvar'}
        </Botao>
        <Botao variante="secundario" disabled={gravando} onClick={aoFechar}>
          Fechar
        </Botao>
      </div>
    </form>
  )
}
