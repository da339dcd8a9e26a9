/*
 * Shows a card where one contact or one group is picked from the address book, as tipo decides.
 * Both collections are read live, turned into options for a searchable list, and the chosen id is
 * looked up again before anything goes to the caller. The card never changes the list of people:
 * it calls aoEscolherContato or aoEscolherGrupo, and the caller decides when to close it. Its only
 * state is the warning shown beside the field.
 */
import { useState } from 'react'
import { useCollection } from '@/data/leituras/ganchos'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { CampoForm } from '@/data/ui/formulario/CampoForm'
import { CartaoDeLinha, NotaDoFormulario } from '@/data/ui/formulario/linhas'
import { SelecaoComBusca } from '@/data/ui/formulario/Selecao'
import { Botao } from '@/data/ui/pagina/Botao'
import { mensagemDeErro } from '@/sessao/erros/frases'
import { membrosDoGrupo } from '../contatos/contato'
import type { ContatoDeAssinatura, GrupoDeContatos } from '../tipos'

/**
 * CONTATO and GRUPO must keep the same keys, because the component picks one of them as textos and
 * reads it without asking which it got.
 */
const CONTATO = {
  rotulo: 'Contato',
  vazio: '— escolha pelo nome —',
  semNenhum: 'A agenda está vazia. Cadastre em Assinaturas → Contatos (dá para importar uma planilha).',
  naoAchei: 'Não achei este contato — recarregue a página.',
}
const GRUPO = {
  rotulo: 'Grupo',
  vazio: '— escolha o grupo —',
  semNenhum: 'Nenhum grupo criado. Crie em Assinaturas → Contatos.',
  naoAchei: 'Não achei este grupo — recarregue a página.',
}

/**
 * Empty parts take their separator with them: nome "Ana" with empresa "Padaria" and no email gives
 * "Ana — Padaria", and with neither it is just "Ana".
 */
const rotuloDoContato = ({ nome, empresa, email }: ContatoDeAssinatura): string =>
  `${nome}${empresa ? ` — ${empresa}` : ''}${email ? ` · ${email}` : ''}`

interface Props {
  tipo: 'contato' | 'grupo'
  titulo: string
  /** Os ids dos contatos que já estão na lista. */
  jaNaLista: ReadonlySet<string>
  aoEscolherContato: (contato: ContatoDeAssinatura) => void
  /**
   * Receives the whole contact collection beside the group, not only its members; the receiver has
   * to work out who belongs.
   */
  aoEscolherGrupo: (grupo: GrupoDeContatos, contatos: readonly ContatoDeAssinatura[]) => void
  aoFechar: () => void
}

export function EscolhaDaAgenda({ tipo, titulo, jaNaLista, aoEscolherContato, aoEscolherGrupo, aoFechar }: Props) {
  const contatos = useCollection('assinaturas_contatos')
  const grupos = useCollection('assinaturas_grupos')
  const [aviso, setAviso] = useState('')
  const deGrupos = tipo === 'grupo'
  const textos = deGrupos ? GRUPO : CONTATO
  // A failure in the contacts counts in both modes, since groups need them for the member count; a
  // failure in the groups is ignored when picking a contact.
  const falha = contatos.erro ?? (deGrupos ? grupos.erro : null)
  const opcoes = deGrupos
    ? grupos.data.map(({ id, nome }) => ({
        id,
        rotulo: `${nome} (${membrosDoGrupo(contatos.data, id).length})`,
      }))
    : contatos.data.map(contato => ({ id: contato.id, rotulo: rotuloDoContato(contato) }))

  function escolher(id: string) {
    setAviso('')
    if (!id) return
    // Each lookup yields false in the mode it does not serve, so an id missing from its collection
    // falls through to naoAchei in both modes. The duplicate check applies to contacts alone.
    const grupo = deGrupos && grupos.data.find(um => um.id === id)
    const contato = !deGrupos && contatos.data.find(um => um.id === id)
    if (grupo) aoEscolherGrupo(grupo, contatos.data)
    else if (!contato) setAviso(textos.naoAchei)
    else if (jaNaLista.has(id)) setAviso('Este contato já está na lista.')
    else aoEscolherContato(contato)
  }

  // The order matters: failure, then loading, then empty. Testing for no options first would call
  // the address book empty while it is still being read.
  function conteudo() {
    if (falha)
      return <Aviso papel="alert">{`Não consegui ler a agenda: ${mensagemDeErro(falha, 'ler os contatos')}`}</Aviso>
    if (contatos.carregando || (deGrupos && grupos.carregando))
      return (
        <p role="status" className="text-sm text-slate-600">
          Lendo a agenda…
        </p>
      )
    if (!opcoes.length) return <Aviso gravidade="info">{textos.semNenhum}</Aviso>
    return (
      <CampoForm label={textos.rotulo} error={aviso}>
        <SelecaoComBusca buscar ordenar value="" aoEscolher={escolher} vazio={textos.vazio} opcoes={opcoes} />
      </CampoForm>
    )
  }

  return (
    <CartaoDeLinha
      titulo={titulo}
      acoes={
        <Botao variante="fantasma" onClick={aoFechar}>
          Fechar
        </Botao>
      }
    >
      {conteudo()}
      <NotaDoFormulario>
        O contato da agenda entra como “pessoa de fora”: o documento final registra que o contato foi informado por quem
        enviou.
      </NotaDoFormulario>
    </CartaoDeLinha>
  )
}
