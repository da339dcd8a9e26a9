/*
 * Starts a conversation from a known contact or from a loose number. Staff, providers and clients
 * with a phone are merged into one searchable list, and both ways in lead to the same routine,
 * which turns the phone into a document key, reuses the conversation stored under it or creates
 * one. The resulting key is handed to the parent, which opens that conversation. Progress and
 * failures go through useGravacao, whose flag also disables the buttons while a request runs.
 */
import { recusarSe } from '@nuvem/comum/erros'
import { useMemo, useState } from 'react'
import { useQuadroDaEquipe } from '@/cadastro/equipe/useQuadroDaEquipe'
import { criarComId } from '@/data/gravacao/itens'
import { lerDocumentoAtual } from '@/data/gravacao/leituraAnterior'
import { useCollection } from '@/data/leituras/ganchos'
import { useGravacao } from '@/data/ui/avisos/useGravacao'
import { CampoForm } from '@/data/ui/formulario/CampoForm'
import { CampoTexto } from '@/data/ui/formulario/CampoTexto'
import { BotaoCancelar } from '@/data/ui/janelas/BotaoCancelar'
import { Janela } from '@/data/ui/janelas/Janela'
import { Botao } from '@/data/ui/pagina/Botao'
import { Esqueleto } from '@/data/ui/pagina/Esqueleto'
import { MensagemVazia } from '@/data/ui/pagina/Vazio'
import { useAuth } from '@/sessao/contexto'
import { classeDoErro } from '@/sessao/erros/classes'
import { comVinculo } from '../../conversas/comVinculo'
import { chaveDaConversa, formatarTelefone, telefoneGuardado, vinculoPeloTelefone } from '../../conversas/telefone'
import { etiquetaDaPessoa } from '../../conversas/visibilidade'
import type { VinculoDaConversa } from '../../tipos'

/**
 * A listed person carries all the fields; a typed number travels as a Partial with just the phone.
 */
interface Contato extends VinculoDaConversa {
  telefone: string
}

/**
 * Keyed by the link type, so a new kind of contact does not compile until it has a label here.
 */
const QUEM_E: Readonly<Record<VinculoDaConversa['tipo'], string>> = {
  funcionario: 'Colaborador',
  prestador: 'Prestador (Eventos)',
  cliente: 'Cliente',
}
/**
 * The cut comes after the search filter, so someone beyond the first thirty is reached by typing
 * more of the name or number.
 */
const CONTATOS_A_VISTA = 30
const DE_OUTROS =
  'Este número já conversa com outro setor ou com outra pessoa. Peça a um administrador que encaminhe a conversa a você.'

function useContatos() {
  const colaboradores = useQuadroDaEquipe()
  const prestadores = useCollection('prestadores')
  const clientes = useCollection('eventos_clientes')
  const contatos = useMemo(() => {
    // People with a missing or empty phone yield an empty array and vanish from the flattened
    // list, which is why Contato can require telefone.
    const comTelefone = (tipo: Contato['tipo'], lista: readonly { id: string; nome: string; telefone?: string }[]) =>
      lista.flatMap(({ id, nome, telefone }) => (telefone ? [{ tipo, id, nome, telefone }] : []))
    // The order matters under the display cap: with an empty search, staff come first, then
    // providers, then clients.
    return [
      ...comTelefone(
        'funcionario',
        colaboradores.data.map(({ id, nome, tel }) => ({ id, nome, telefone: tel })),
      ),
      ...comTelefone('prestador', prestadores.data),
      ...comTelefone('cliente', clientes.data),
    ]
  }, [colaboradores.data, prestadores.data, clientes.data])
  // True until the three sources have all finished, although contacts from those already read can
  // be listed meanwhile.
  return { contatos, carregando: colaboradores.carregando || prestadores.carregando || clientes.carregando }
}

/** Abre a conversa que já existe com o número, ou cria uma que só quem a começou vê. */
async function abrirConversa(contato: Partial<Contato>, contatos: readonly Contato[], eu: string): Promise<string> {
  // The key doubles as the document id, so a number that yields the same key always lands on the
  // same conversation.
  const chave = chaveDaConversa(contato.telefone)
  const telefone = telefoneGuardado(contato.telefone)
  // Must come before the read and the write, since both use the key as the document id.
  recusarSe((!chave || !telefone) && 'Número incompleto — use DDD + número.')
  // An existing conversation is returned untouched: neither its name nor its link is rewritten
  // with the contact chosen now.
  if (await lerDocumentoAtual('wa_conversas', chave)) return chave
  const { tipo, id, nome } = contato
  // A person picked from the list brings type, id and name, which become the link directly. A
  // loose number has none of them, so the link is sought among the contacts by phone, and the
  // formatted number stands in for the name.
  await criarComId('wa_conversas', chave, {
    telefone,
    chave,
    naoLidas: 0,
    status: 'aberta',
    nome: nome ?? formatarTelefone(telefone),
    ...comVinculo(tipo && id && nome ? { tipo, id, nome } : vinculoPeloTelefone(telefone, contatos)),
    visivelPara: [etiquetaDaPessoa(eu)],
  }).catch((erro: Error) => {
    // A que existe fora da vista de quem pede lê-se como se não existisse.
    recusarSe(classeDoErro(erro) === 'permission-denied' && DE_OUTROS)
    // Other failures go on unchanged, for gravar in the calling component to report.
    throw erro
  })
  return chave
}

interface Props {
  aoAbrir: (conversaId: string) => void
  aoFechar: () => void
}

export function NovaConversa({ aoAbrir, aoFechar }: Props) {
  const { uid } = useAuth()
  const { contatos, carregando } = useContatos()
  const [busca, setBusca] = useState('')
  const [numero, setNumero] = useState('')
  const { gravar, gravando } = useGravacao()
  const procurado = busca.trim()
  // An empty search matches everyone, so the window opens with the first contacts already listed.
  // Names are compared without regard to case.
  const achados = contatos
    .filter(
      ({ nome, telefone }) => nome.toLowerCase().includes(procurado.toLowerCase()) || telefone.includes(procurado),
    )
    .slice(0, CONTATOS_A_VISTA)

  async function abrir(contato: Partial<Contato>) {
    // Filled inside fazer and read after gravar, whose own result is used here just to tell
    // whether the operation went through.
    let chave = ''
    const fazer = async () => {
      chave = await abrirConversa(contato, contatos, uid ?? '')
      return ''
    }
    // On failure the window stays open with the search and the number as typed, ready for another
    // attempt.
    if (await gravar(fazer, 'criar a conversa')) aoAbrir(chave)
  }

  // The skeleton appears when nothing matches and some list is still loading, so "nobody matches"
  // is not announced before the answer is complete.
  return (
    <Janela
      open
      aoFechar={aoFechar}
      alterada={false}
      salvando={gravando}
      title="Nova conversa"
      footer={<BotaoCancelar>Fechar</BotaoCancelar>}
    >
      <div className="flex flex-col gap-4">
        <CampoForm label="Buscar no ecossistema (colaboradores, prestadores, clientes)">
          <CampoTexto value={busca} placeholder="Nome ou telefone…" aoMudar={setBusca} />
        </CampoForm>
        {achados.length ? (
          <ul className="max-h-64 divide-y divide-slate-100 overflow-y-auto rounded-md border border-slate-200">
            {achados.map(contato => (
              <li key={`${contato.tipo}/${contato.id}`}>
                <button
                  type="button"
                  disabled={gravando}
                  onClick={() => abrir(contato)}
                  className="alvo flex w-full flex-col px-3 py-1.5 text-left text-sm hover:bg-slate-50"
                >
                  <span className="font-medium text-slate-900">{contato.nome}</span>
                  <span className="text-xs text-slate-600">
                    {formatarTelefone(contato.telefone)} · {QUEM_E[contato.tipo]}
                  </span>
                </button>
              </li>
            ))}
          </ul>
        ) : carregando ? (
          <Esqueleto />
        ) : (
          <MensagemVazia message="Ninguém com telefone bate com a busca." />
        )}
        <div className="flex items-end gap-2">
          <CampoForm label="Ou um número avulso (DDD + número)" className="flex-1">
            <CampoTexto value={numero} inputMode="tel" placeholder="(21) 99876-5432" aoMudar={setNumero} />
          </CampoForm>
          {/* Antes de chegarem as listas, o número pareceria não ser de ninguém. */}
          <Botao disabled={gravando || carregando || !numero.trim()} onClick={() => abrir({ telefone: numero })}>
            Abrir
          </Botao>
        </div>
        <p className="text-sm text-slate-600">
          Primeiro contato ativo (a pessoa nunca escreveu para a empresa) exige <strong>modelo aprovado</strong> — regra
          do WhatsApp.
        </p>
      </div>
    </Janela>
  )
}
