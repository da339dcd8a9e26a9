/*
 * Runs the window that creates or edits one client, or turns a lead into one. The form starts from
 * a one-time snapshot and is edited through a draft that the sections share. Saving sends the
 * draft with the last saved form, the stored client and, when they may be edited, the contacts. A
 * save that leaves the window open moves the baseline forward, so the next attempt starts from
 * what was stored. For an existing client, contacts are editable only if they had already been
 * read when the window opened.
 */
import { useState } from 'react'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { useToast } from '@/data/ui/avisos/toasts'
import { useGravacao } from '@/data/ui/avisos/useGravacao'
import { FormularioEmJanela } from '@/data/ui/formulario/FormularioEmJanela'
import { SecaoDoFormulario } from '@/data/ui/formulario/secoes'
import { useErrosDoFormulario } from '@/data/ui/formulario/useErrosDoFormulario'
import { useRascunho } from '@/data/ui/formulario/useRascunho'
import { confirmarSaidaSemSalvar } from '@/data/ui/janelas/sairSemSalvar'
import { Botao } from '@/data/ui/pagina/Botao'
import { useAuth } from '@/sessao/contexto'
import { mensagemDeErro } from '@/sessao/erros/frases'
import { atorPode } from '@/sessao/permissoes/ator'
import { leColecaoInteira } from '@/sessao/permissoes/dados'
import type { Cliente } from '../tipos'
import { ComoOClienteVe } from './ComoOClienteVe'
import { RELATORIOS } from './contatosDoCliente'
import { type ContatosEmEdicao, contatosAoSalvar } from './contatosDoFormulario'
import { DocumentosDoCliente } from './DocumentosDoCliente'
import { veDinheiroDosClientes } from './direitos'
import { abrirClienteParaEditar, errosDoCliente, idDoCampoDeEmail } from './formularioDoCliente'
import { clienteDoLead } from './lead/clienteDoLead'
import type { Oportunidade } from './lead/tipos'
import { QuemPodeAbrirRelatorios } from './QuemPodeAbrirRelatorios'
import { QuemRecebeOQue } from './QuemRecebeOQue'
import { salvarCliente } from './salvarCliente'
import { SecaoDaIdentificacao, SecaoDaNota, SecaoDoFaturamento } from './secoesDoCliente'
import type { ContatosDosClientes } from './useContatosDosClientes'
import { useEquipe } from './useEquipe'

interface PropsDaJanela {
  /** Nulo para cadastrar um novo. */
  cliente: Cliente | null
  /** O lead que vira cliente. */
  lead: Oportunidade | null
  clientes: readonly Cliente[]
  contatos: ContatosDosClientes
  aoAbrir: (cliente: Cliente) => void
  /** Ausente para quem não pode. */
  aoExcluir?: (cliente: Cliente) => void
  aoFechar: () => void
}

export function JanelaDoCliente({ cliente, lead, clientes, contatos, aoAbrir, aoExcluir, aoFechar }: PropsDaJanela) {
  const { ator } = useAuth()
  const notify = useToast()
  const equipe = useEquipe()
  const { gravar, gravando: salvando } = useGravacao()
  // An empty porId proves nothing while loading, after an error or without the right to read, so
  // all three are ruled out before its content counts as known.
  const contatosLidos = contatos.pode && !contatos.erro && !contatos.carregando
  // The initializer runs once per mount, so contacts arriving later can't overwrite what is being
  // typed. It also means another client needs a fresh mount, which the page forces by using the
  // client id as key. The client wins over the lead, and with neither the form starts from an
  // empty object. sabiaQuemRecebe stays false if the contacts finished loading only after opening.
  const [inicio] = useState(() => {
    const guardados = (cliente && contatos.porId.get(cliente.id)) ?? null
    return {
      guardados,
      sabiaQuemRecebe: contatosLidos,
      form: abrirClienteParaEditar(cliente ?? (lead && clienteDoLead(lead)) ?? {}, guardados),
    }
  })
  const { form, mudar, alterado } = useRascunho(() => inicio.form)
  // The client and the form as last stored, kept as a pair: the first decides between creating and
  // editing, the second goes to salvarCliente as the "before" side.
  const [gravado, setGravado] = useState({ cliente, form })

  // A lista ao vivo traz o que outra pessoa acabou de gravar.
  const guardado = gravado.cliente && (clientes.find(({ id }) => id === gravado.cliente?.id) ?? gravado.cliente)
  const veDinheiro = ator !== null && veDinheiroDosClientes(ator)
  // The right asked for follows the stored state, not the prop: a new client needs "inserir", and
  // once stored in this window it needs "editar".
  const podeSalvar = ator !== null && atorPode(ator, guardado ? 'editar' : 'inserir')
  const veDocumentos = ator !== null && leColecaoInteira('clientes_documentos', ator)
  // Sem saber o que está guardado, salvar apagaria quem recebe: os contatos ficam de fora. De um cliente novo não há nada guardado.
  const edicao: ContatosEmEdicao | null =
    contatos.pode && (!cliente || (contatosLidos && inicio.sabiaQuemRecebe))
      ? { aoAbrir: inicio, guardados: (guardado && contatos.porId.get(guardado.id)) ?? null, veDinheiro }
      : null

  const { erros, cobrarErros } = useErrosDoFormulario(() =>
    errosDoCliente(form, { guardado, clientes, doLead: !!lead }),
  )

  // Guards leaving for another client. An untouched draft goes straight on; a changed one runs the
  // callback only after the user confirms.
  const sair = async (depois: () => void) => {
    if (!alterado || (await confirmarSaidaSemSalvar())) depois()
  }

  async function salvar() {
    if (cobrarErros()) return
    // Built before the write starts, so the save works on one fixed set of values even if the live
    // list changes while it runs.
    const pedido = {
      form,
      antes: gravado.form,
      guardado,
      clientes,
      contatos: edicao,
      veDinheiro,
      lead,
      por: ator?.nome ?? '',
    }
    const terminou = await gravar(async () => {
      const { recados, fechar, cliente } = await salvarCliente(pedido)
      for (const { texto, erro } of recados) notify(texto, erro ? 'error' : 'success')
      // The inner cliente is the one returned by the save, while form is the draft that was sent.
      // Without this step, a retry after a new client was stored would still go out with guardado
      // null.
      if (!fechar && cliente) setGravado({ cliente, form })
      return fechar ? '' : null
    })
    if (terminou) aoFechar()
  }

  // These conditions mirror the ones that render the sections below, so change them together. If
  // contacts may be read but aren't loaded, "contatos" stays to hold the warning while the reports
  // entry disappears.
  const secoes = [
    { id: 'identificacao', titulo: 'Identificação' },
    { id: 'nota', titulo: 'Nota fiscal' },
    ...(contatos.pode ? [{ id: 'contatos', titulo: 'Quem recebe o quê' }] : []),
    ...(edicao ? [{ id: RELATORIOS, titulo: 'Relatórios pelo link' }] : []),
    { id: 'faturamento', titulo: 'Faturamento e cobrança' },
    ...(veDocumentos ? [{ id: 'documentos', titulo: 'Documentos' }] : []),
  ]
  const daFicha = { form, erros, mudar, guardado, clientes, equipe }
  // Text typed but not yet added lives in the draft, under its list's id. Updating from the
  // current form keeps the other lists' pending text.
  const digitar = (lista: string) => (texto: string) =>
    mudar(atual => ({ ...atual, porAdicionar: { ...atual.porAdicionar, [lista]: texto } }))

  return (
    <FormularioEmJanela
      aoFechar={aoFechar}
      alterada={alterado}
      tipo="Cliente"
      titulo={guardado?.nome ?? 'Novo cliente'}
      secoes={secoes}
      rodape={
        guardado &&
        aoExcluir && (
          <Botao variante="fantasma" disabled={salvando} onClick={() => aoExcluir(guardado)}>
            Excluir
          </Botao>
        )
      }
      principal={{
        rotulo: guardado ? 'Salvar' : 'Cadastrar cliente',
        gravando: salvando,
        disabled: !podeSalvar,
        aoClicar: salvar,
      }}
    >
      {guardado && <ComoOClienteVe clienteId={guardado.id} />}
      <SecaoDaIdentificacao
        {...daFicha}
        // O cadastro novo entra na lista antes de a janela se fechar: não é repetido de si mesmo.
        clientes={salvando ? [] : clientes}
        aoAbrir={outro => void sair(() => aoAbrir(outro))}
      />
      <SecaoDaNota {...daFicha} />
      {edicao ? (
        <QuemRecebeOQue
          form={form}
          erros={erros}
          mudar={mudar}
          veDinheiro={veDinheiro}
          clienteId={guardado?.id ?? ''}
          previsto={{ nome: form.nome, ...contatosAoSalvar(form, edicao) }}
        />
      ) : (
        contatos.pode && (
          <SecaoDoFormulario id="contatos" titulo="Quem recebe o quê">
            <Aviso gravidade="impede">
              {contatos.erro
                ? mensagemDeErro(contatos.erro, 'ler os contatos')
                : contatos.carregando
                  ? 'Ainda carregando "Quem recebe o quê".'
                  : 'Os contatos só chegaram agora: feche esta janela e abra-a de novo para os mudar.'}{' '}
              O resto do cadastro pode ser salvo; quem recebe fica como está.
            </Aviso>
          </SecaoDoFormulario>
        )
      )}
      {edicao && (
        <QuemPodeAbrirRelatorios
          emails={form.podemAbrirRelatorios}
          mudar={podemAbrirRelatorios => mudar(atual => ({ ...atual, podemAbrirRelatorios }))}
          texto={form.porAdicionar[RELATORIOS] ?? ''}
          erro={erros[idDoCampoDeEmail(RELATORIOS)]}
          aoDigitar={digitar(RELATORIOS)}
        />
      )}
      <SecaoDoFaturamento {...daFicha} veDinheiro={veDinheiro} />
      {veDocumentos && <DocumentosDoCliente clienteId={guardado?.id ?? null} />}
    </FormularioEmJanela>
  )
}
