/*
 * Lays out the form that moves several assets with one action, while useMovimentoEmLote holds the
 * form state, the refusals and the saving. Edits to the form go through mudar, proofs such as the
 * photo step and the signature through lote.provar, and row changes through mudarLinha and tirar.
 * Refused assets stay in the list with their reason, but the button counts only those in podem and
 * is disabled when there are none. Pressing it calls lote.confirmar, which may answer with a
 * message instead of saving.
 */
import { pluralizar } from '@/data/texto/basico'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { CampoForm } from '@/data/ui/formulario/CampoForm'
import { CaixaDeTexto } from '@/data/ui/formulario/CampoTexto'
import { SelecaoComBusca } from '@/data/ui/formulario/Selecao'
import { useEsperaDaRede } from '@/data/ui/formulario/useEsperaDaRede'
import { Segmentos } from '@/data/ui/listas/Segmentos'
import { Botao } from '@/data/ui/pagina/Botao'
import { type OpcaoDePessoa, SeletorPessoa } from '@/data/ui/pessoas/SeletorPessoa'
import { CapturaDeAssinatura } from '../comprovar/CapturaDeAssinatura'
import { PassoDeConfirmacao } from '../comprovar/PassoDeConfirmacao'
import { oQueSeAssina } from '../comprovar/termo'
import { rotulosDasAcoesDoBem } from './acoes'
import { LinhaDoBemNoLote } from './LinhaDoBemNoLote'
import { ACOES_DO_LOTE, pedeCondicao } from './moverEmLote'
import { type DadosDoLote, useMovimentoEmLote } from './useMovimentoEmLote'

/**
 * Everything the hook needs comes from DadosDoLote; pessoas is declared here with the option type
 * that SeletorPessoa takes.
 */
interface Props extends DadosDoLote {
  pessoas: readonly OpcaoDePessoa[]
  aoAbrir: (ativoId: string) => void
}

/** Leva uma lista de bens a um lugar só, e diz de cada um o que houve. */
export function MovimentoEmLote({ aoAbrir, ...dados }: Props) {
  // The hook receives the same dados object, so only aoAbrir, which serves the rows, is held back
  // from it.
  const { pessoas, postos, regras } = dados
  const lote = useMovimentoEmLote(dados)
  const { form, mudar, mensagem, gravando, pessoa, naLista, podem, recusas, pedeRosto, pedeFoto } = lote
  const { acao, observacao, assinatura, passo, assinando } = form
  const deEntrega = acao === 'entregar'
  // The declaration is built from podem, so a refused asset is not part of what the receiver
  // signs. Without a chosen person, or outside a delivery, there is nothing to declare.
  const declaracao = deEntrega && pessoa ? oQueSeAssina(pessoa.nome, podem, regras) : null
  const espera = useEsperaDaRede(gravando)
  // For actions other than a delivery, the holder of the first asset that can go is the person
  // shown to the confirmation step. An empty podem leaves deQuem undefined, hence the fallbacks.
  const [deQuem] = podem
  const quemDevolve = { id: deQuem?.posseId ?? '', nome: deQuem?.posseNome ?? '' }

  // Changing the action or the receiver clears the photo step and the signature, because both were
  // given for the earlier choice; changing the action also clears the posto, whose meaning differs
  // between devolver and transferir. Picking a posto clears no proof. When a face check is asked
  // for, the signature capture gets no declaration, since the confirmation step above it already
  // receives the same text.
  return (
    <section className="flex flex-col gap-4">
      <Segmentos
        rotulo="O que fazer com os bens da lista"
        valor={acao}
        opcoes={ACOES_DO_LOTE.map(valor => ({ id: valor, nome: rotulosDasAcoesDoBem[valor] }))}
        aoMudar={nova => mudar({ acao: nova, postoId: '', passo: null, assinatura: null, assinando: false })}
      />
      {deEntrega && (
        <CampoForm label="Quem recebe" required>
          <SeletorPessoa
            rotulo="Quem recebe"
            opcoes={pessoas}
            valor={form.pessoaId}
            aoMudar={pessoaId => mudar({ pessoaId, passo: null, assinatura: null, assinando: false })}
          />
        </CampoForm>
      )}
      {(acao === 'devolver' || acao === 'transferir') && (
        <CampoForm label={acao === 'devolver' ? 'Volta para' : 'Posto'} required={acao === 'transferir'}>
          <SelecaoComBusca
            opcoes={postos}
            vazio={acao === 'devolver' ? 'Almoxarifado' : 'Escolha o posto'}
            value={form.postoId}
            aoEscolher={postoId => mudar({ postoId })}
          />
        </CampoForm>
      )}
      <ul className="divide-y divide-slate-200" aria-label="Bens da lista">
        {naLista.map(({ ativo, linha }) => (
          <LinhaDoBemNoLote
            key={ativo.id}
            ativo={ativo}
            linha={linha}
            recusa={recusas.get(ativo.id)}
            comCondicao={pedeCondicao(acao)}
            parada={gravando}
            aoAbrir={() => aoAbrir(ativo.id)}
            aoMudarCondicao={condicao => lote.mudarLinha({ ...linha, condicao })}
            aoTirar={() => lote.tirar(ativo.id)}
          />
        ))}
      </ul>
      <CampoForm label="Observação">
        <CaixaDeTexto value={observacao} aoMudar={texto => mudar({ observacao: texto })} maxLength={500} rows={2} />
      </CampoForm>
      <PassoDeConfirmacao
        pedeRosto={pedeRosto}
        pedeFoto={pedeFoto}
        pessoa={deEntrega ? (pessoa ?? { id: '', nome: '' }) : quemDevolve}
        declaracao={declaracao}
        valor={passo}
        aoMudar={novo => lote.provar({ passo: novo })}
        desativado={gravando}
      />
      {assinando && pessoa && (
        <CapturaDeAssinatura
          nomePadrao={pessoa.nome}
          nomeTravado
          declaracao={pedeRosto ? null : declaracao}
          valor={assinatura}
          aoMudar={nova => lote.provar({ assinatura: nova })}
        />
      )}
      {mensagem && (
        <Aviso gravidade="impede" papel="alert">
          {mensagem}
        </Aviso>
      )}
      {espera && (
        <p role="status" className="text-sm text-amber-800">
          {espera}
        </p>
      )}
      <Botao className="min-h-12" disabled={gravando || !podem.length} onClick={lote.confirmar}>
        {gravando ? 'Gravando…' : `${rotulosDasAcoesDoBem[acao]} ${pluralizar(podem.length, 'bem', 'bens')}`}
      </Botao>
    </section>
  )
}
