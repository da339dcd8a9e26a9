/*
 * Shows the origins the agent may read from and opens the windows that add or retire one. The list
 * comes from the parent; both windows send their change through editarMapaDeFontes and then call
 * aoMudar, leaving the parent to bring the list up to date. A single state in MapaDeFontes decides
 * which window is open.
 */
import { useState } from 'react'
import { tiposDeFonte } from '@/contador/valores/agente'
import { hoje } from '@/data/calendario/fuso'
import { pluralizar } from '@/data/texto/basico'
import { CampoData } from '@/data/ui/formulario/CampoData'
import { CampoForm } from '@/data/ui/formulario/CampoForm'
import { CaixaDeTexto, CampoTexto } from '@/data/ui/formulario/CampoTexto'
import { NotaDoFormulario } from '@/data/ui/formulario/linhas'
import { Selecao } from '@/data/ui/formulario/Selecao'
import { GradeDoFormulario } from '@/data/ui/formulario/secoes'
import { JanelaDeAcao } from '@/data/ui/janelas/JanelaDeAcao'
import { Botao } from '@/data/ui/pagina/Botao'
import { Cartao, CartaoTitulo } from '@/data/ui/pagina/Cartao'
import { MensagemVazia } from '@/data/ui/pagina/Vazio'
import { editarMapaDeFontes } from '../chamadas'
import type { NivelDaFonte, OrigemDoMapa } from '../tipos'
import { CampoDeConfirmacao } from './CampoDeConfirmacao'
import type { BaseFiscalLida } from './useBaseFiscal'

interface PropsDaJanela {
  /**
   * Called once the change has gone through, before the success message is returned; a rejected
   * call skips it.
   */
  aoMudar: () => void
  aoFechar: () => void
}

/**
 * Collects a new origin and sends it in one request with the confirmation word. The two proof
 * fields appear just for an official source hosted by a third party.
 */
function NovaOrigem({ aoMudar, aoFechar }: PropsDaJanela) {
  const [host, setHost] = useState('')
  const [prefixo, setPrefixo] = useState('/')
  const [nivel, setNivel] = useState<NivelDaFonte>('oficial_do_orgao')
  const [orgao, setOrgao] = useState('')
  // Address and date stay together because they are sent as one object; each field copies the
  // other half when it changes. The date begins as today.
  const [prova, setProva] = useState({ url: '', em: hoje() })
  const [confirmacao, setConfirmacao] = useState('')
  const deTerceiro = nivel === 'oficial_hospedado_por_terceiro'
  const incluir = async () => {
    // A proof goes along when the type calls for one and its address is not blank. If the user
    // types an address and then switches to another type, the fields disappear but the state
    // remains, and this line sends null instead of the leftover.
    const vinculoProvado = deTerceiro && prova.url.trim() ? prova : null
    await editarMapaDeFontes({ acao: 'incluir', confirmacao, origem: { host, prefixo, nivel, orgao, vinculoProvado } })
    aoMudar()
    return 'Origem incluída no Mapa de Fontes.'
  }
  return (
    <JanelaDeAcao
      title="Incluir uma origem"
      subtitulo="De onde o agente pode ler."
      principal={{ rotulo: 'Incluir', oQueSeFazia: 'incluir a origem', fazer: incluir }}
      aoFechar={aoFechar}
    >
      <GradeDoFormulario>
        <CampoForm label="Site" required>
          <CampoTexto value={host} placeholder="www.gov.br" aoMudar={setHost} />
        </CampoForm>
        <CampoForm label="Começo do caminho" required hint="Um caminho inteiro faz o agente ler essa página.">
          <CampoTexto value={prefixo} aoMudar={setPrefixo} />
        </CampoForm>
        <CampoForm label="Tipo de fonte">
          <Selecao ordenar={false} value={nivel} opcoes={tiposDeFonte} aoEscolher={setNivel} />
        </CampoForm>
        <CampoForm label="Órgão" required>
          <CampoTexto value={orgao} aoMudar={setOrgao} />
        </CampoForm>
        {deTerceiro && (
          <>
            <CampoForm label="Onde o órgão diz que o site é dele" required>
              <CampoTexto
                type="url"
                value={prova.url}
                placeholder="https://"
                aoMudar={url => setProva({ ...prova, url })}
              />
            </CampoForm>
            <CampoForm label="Visto em">
              <CampoData value={prova.em} aoMudar={em => setProva({ ...prova, em })} />
            </CampoForm>
          </>
        )}
      </GradeDoFormulario>
      <CampoDeConfirmacao gesto="incluir" valor={confirmacao} mudar={setConfirmacao} />
    </JanelaDeAcao>
  )
}

/**
 * Retires one origin, with a reason, and reports how many pending items went with it.
 */
function RetirarOrigem({ origem, aoMudar, aoFechar }: PropsDaJanela & { origem: OrigemDoMapa }) {
  const [motivo, setMotivo] = useState('')
  const [confirmacao, setConfirmacao] = useState('')
  const retirar = async () => {
    // Being built apart from the call, the object needs 'as const': without it TypeScript would
    // widen acao to string, and the literal that marks this kind of request would be lost.
    const pedido = { acao: 'retirar' as const, origemId: origem.id, confirmacao, motivo }
    // The call returns how many readings and proposals were removed along with the origin; both
    // counts go into the message.
    const { leiturasRetiradas, propostasRetiradas } = await editarMapaDeFontes(pedido)
    aoMudar()
    // The verb changes with the noun, so each form carries both: a count of 1 takes "leitura
    // saiu", and 3 takes "leituras saíram".
    const leituras = pluralizar(leiturasRetiradas, 'leitura saiu', 'leituras saíram')
    const propostas = pluralizar(propostasRetiradas, 'proposta saiu', 'propostas saíram')
    return `Origem retirada: o agente não baixa mais dela. ${leituras} de “a conferir” e ${propostas} da lista dos contadores.`
  }
  return (
    <JanelaDeAcao
      title={`Retirar ${origem.host}`}
      principal={{ rotulo: 'Retirar', oQueSeFazia: 'retirar a origem', fazer: retirar }}
      aoFechar={aoFechar}
    >
      <NotaDoFormulario>O que já se publicou continua valendo.</NotaDoFormulario>
      <CampoForm label="Por que a retira" required>
        <CaixaDeTexto rows={2} maxLength={500} value={motivo} aoMudar={setMotivo} />
      </CampoForm>
      <CampoDeConfirmacao gesto="retirar" valor={confirmacao} mudar={setConfirmacao} />
    </JanelaDeAcao>
  )
}

interface Props {
  /**
   * Takes errors as well as the map, because an empty list can mean either that there are no
   * origins or that the map could not be read.
   */
  lida: Pick<BaseFiscalLida, 'mapa' | 'erros'>
  aoMudar: () => void
}

export function MapaDeFontes({ lida: { mapa, erros }, aoMudar }: Props) {
  // Either 'nova' for the adding window, the origin to be retired, or null for none. Keeping all
  // three cases in one value means the two windows cannot be open together.
  const [janela, setJanela] = useState<'nova' | OrigemDoMapa | null>(null)
  // Shared by both windows. Closing sets the state to null, which unmounts the window and discards
  // its typed fields, so the next one starts afresh.
  const daJanela = { aoMudar, aoFechar: () => setJanela(null) }
  // The empty message is held back when the map has an error, so a failed read does not pass for
  // an empty map. The list is ordered by host with toSorted, which returns a copy and leaves the
  // parent's array in its own order.
  return (
    <Cartao>
      <CartaoTitulo
        acoes={
          <Botao variante="escritorio" onClick={() => setJanela('nova')}>
            Incluir origem
          </Botao>
        }
      >
        Mapa de Fontes
      </CartaoTitulo>
      {mapa.length === 0 && !erros.mapa && (
        <MensagemVazia message="Nenhuma origem: o agente não lê nada enquanto não houver uma." />
      )}
      <ul className="divide-y divide-slate-200 text-sm">
        {mapa
          .toSorted((a, b) => a.host.localeCompare(b.host))
          .map(origem => (
            <li key={origem.id} className="flex flex-wrap items-center gap-x-3 gap-y-1 py-2">
              <span className="min-w-0 flex-1 basis-56">
                <span className="block break-all text-slate-900">
                  {origem.host}
                  {origem.prefixo}
                </span>
                <span className="block text-xs text-slate-600">
                  {origem.orgao} · {tiposDeFonte[origem.nivel]}
                </span>
              </span>
              <Botao variante="escritorio" aria-label={`Retirar ${origem.host}`} onClick={() => setJanela(origem)}>
                Retirar
              </Botao>
            </li>
          ))}
      </ul>
      {janela === 'nova' && <NovaOrigem {...daJanela} />}
      {janela && janela !== 'nova' && <RetirarOrigem origem={janela} {...daJanela} />}
    </Cartao>
  )
}
