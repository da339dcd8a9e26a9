/*
 * Collects what one action on a good needs, in a drawer whose fields depend on the action, and
 * records it. The chosen person and the proof are tied together: the confirmation step and the
 * drawn signature hold for one receiver, and are dropped when the receiver changes. On saving, the
 * fields go to the shared hook along with the state the good had when the drawer opened. If that
 * works, the parent gets the result and, for a delivery, the term to print.
 */
import { useState } from 'react'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { CampoForm } from '@/data/ui/formulario/CampoForm'
import { CaixaDeTexto } from '@/data/ui/formulario/CampoTexto'
import { Selecao } from '@/data/ui/formulario/Selecao'
import { Gaveta } from '@/data/ui/janelas/Gaveta'
import { SeletorPessoa } from '@/data/ui/pessoas/SeletorPessoa'
import { useAuth } from '@/sessao/contexto'
import { type AcaoDoBem, type FormularioDaAcao as Formulario, rotulosDasAcoesDoBem } from '../../bens/acoes'
import type { TermoDoLote } from '../../bens/moverEmLote'
import { chaveDoEstadoDoBem } from '../../bens/ondeEstaOBem'
import { condicoesDoBem, motivosDaBaixa } from '../../bens/vocabulario'
import { type AssinaturaColhida, CapturaDeAssinatura } from '../../comprovar/CapturaDeAssinatura'
import type { ResultadoDoPasso } from '../../comprovar/decisaoDoRosto'
import { PassoDeConfirmacao } from '../../comprovar/PassoDeConfirmacao'
import { oQueSeAssina } from '../../comprovar/termo'
import type { DestinosDoAlmoxarifado } from '../../movimentar/useDestinosDoAlmoxarifado'
import type { RegrasDoPatrimonio } from '../../patrimonio/regrasDoPatrimonio'
import { pedeDesenhoAgora } from '../../saldos/comprovacao'
import type { Ativo } from '../../tipos'
import { ehEntrega, provaDaAcao, type ResultadoDaAcao } from './acaoNoBem'
import { useAcaoNoBem } from './useAcaoNoBem'

interface Props {
  acao: AcaoDoBem
  bem: Ativo
  destinos: DestinosDoAlmoxarifado
  regras: RegrasDoPatrimonio
  aoFechar: () => void
  /** Com o termo a imprimir, depois de uma entrega. */
  aoGravar: (resultado: ResultadoDaAcao, termo: TermoDoLote<ResultadoDoPasso> | null) => void
}

/**
 * The keys are the values volta can take; the texts are what the selector shows.
 */
const VOLTA_PARA = { almoxarifado: 'Almoxarifado', posto: 'Um posto' }

export function FormularioDaAcao({ acao, bem, destinos, regras, aoFechar, aoGravar }: Props) {
  const { ator } = useAuth()
  const { registrar, gravando, erro } = useAcaoNoBem(regras)
  // The initialiser runs once, on mounting, so this key stays put even if bem is updated while the
  // drawer is open. Computing it at saving time would lose the state the person was looking at.
  const [estadoAoAbrir] = useState(() => chaveDoEstadoDoBem(bem))
  const [pessoaId, setPessoaId] = useState('')
  const [postoId, setPostoId] = useState('')
  const [volta, setVolta] = useState<keyof typeof VOLTA_PARA>('almoxarifado')
  // Starts from the good's recorded condition, or 'bom' when it has none.
  const [condicao, setCondicao] = useState(bem.condicao || 'bom')
  const [motivo, setMotivo] = useState('')
  const [observacao, setObservacao] = useState('')
  const [assinatura, setAssinatura] = useState<AssinaturaColhida | null>(null)
  // Result of the confirmation step, null until it is done. It also feeds desenha, so finishing
  // the step can make the signature box appear.
  const [passo, setPasso] = useState<ResultadoDoPasso | null>(null)

  const entrega = ehEntrega(acao)
  const devolve = acao === 'devolver'
  // An id that is not in the map, the initial empty one included, leaves this undefined, and the
  // form then sends null.
  const pessoa = destinos.pessoaPorId.get(pessoaId)
  const posto = destinos.postoPorId.get(postoId)
  const prova = provaDaAcao(acao, bem, regras)
  // A signature is drawn just for a delivery with a chosen person. If the proof asks for no face,
  // the box shows at once; if it does, pedeDesenhoAgora decides from the rules and the step so
  // far. A return gives false whatever the proof says.
  const desenha = entrega && !!pessoa && (!prova.pedeRosto || pedeDesenhoAgora(regras, passo))
  // Text the receiver agrees to. The confirmation step always gets it, and the signature box just
  // when no face is asked for.
  const declaracao = entrega && pessoa ? oQueSeAssina(pessoa.nome, [bem], regras) : null
  // Gives the sentence to the field it names; an error without a field goes to the notice at the
  // top instead.
  const erroDe = (campo: string) => (erro?.campo === campo ? erro.frase : undefined)

  async function salvar() {
    // Fields hidden by a later choice are still sent. Someone who picks a post and then switches
    // the return back to the almoxarifado sends both, and volta tells which one counts. A
    // signature is left out when desenha is false by the time of saving.
    const form: Formulario = {
      pessoa: pessoa ? { id: pessoa.id, nome: pessoa.nome } : null,
      posto: posto ? { id: posto.id, nome: posto.nome, clienteId: posto.clienteId } : null,
      volta,
      condicao,
      motivo,
      observacao,
      assinatura: desenha ? (assinatura?.dataUrl ?? null) : null,
    }
    const resultado = await registrar(acao, bem, form, passo, estadoAoAbrir)
    // The drawer stays open with what was filled in, and erro shows what stopped it.
    if (!resultado) return
    // Built from bem as it was before the delivery, so posto is the post that held it, or null if
    // it was held elsewhere. Actions other than a delivery leave a falsy value here.
    const termo = entrega &&
      pessoa && {
        itens: [{ ativo: bem, condicao }],
        pessoaId: pessoa.id,
        pessoaNome: pessoa.nome,
        posto: (bem.posseTipo === 'posto' && bem.posseNome) || null,
        observacao: observacao.trim() || null,
        assinatura: form.assinatura ?? null,
        confirmacao: passo,
      }
    // Turns false or undefined into the null that aoGravar expects.
    aoGravar(resultado, termo || null)
  }

  // Whoever must prove the action: the signed-in person for a write-off, the current holder for a
  // return, and the chosen receiver otherwise. A transfer has no person field, so it gets an empty
  // id and name.
  const quemConfirma = () => {
    if (acao === 'baixa') return { id: ator?.perfil?.funcionarioId, nome: ator?.nome ?? '' }
    return devolve
      ? { id: bem.posseId, nome: bem.posseNome || 'quem devolve' }
      : { id: pessoaId, nome: pessoa?.nome ?? '' }
  }

  return (
    <Gaveta
      aberto
      titulo={rotulosDasAcoesDoBem[acao]}
      subtitulo={`${bem.patrimonio} · ${bem.categoria}`}
      alterada={!!(pessoaId || postoId || motivo || observacao || assinatura || passo)}
      aoFechar={aoFechar}
      principal={{ rotulo: rotulosDasAcoesDoBem[acao], fazendo: 'Gravando…', gravando, aoClicar: salvar }}
    >
      <div className="flex flex-col gap-5">
        {erro && !erro.campo && (
          <Aviso gravidade="impede" papel="alert">
            {erro.frase}
          </Aviso>
        )}
        {entrega && (
          <CampoForm label="Quem recebe" required error={erroDe('pessoa')}>
            <SeletorPessoa
              opcoes={destinos.pessoas.filter(({ desligado }) => !desligado)}
              valor={pessoaId}
              aoMudar={id => {
                setPessoaId(id)
                // A prova era de quem ia receber antes.
                setPasso(null)
                // The signature box is also keyed by pessoaId, so it mounts afresh for the new
                // receiver and keeps no strokes from the previous one.
                setAssinatura(null)
              }}
            />
          </CampoForm>
        )}
        {devolve && (
          <CampoForm label="Volta para">
            <Selecao value={volta} opcoes={VOLTA_PARA} aoEscolher={setVolta} />
          </CampoForm>
        )}
        {(acao === 'transferir' || (devolve && volta === 'posto')) && (
          <CampoForm label="Posto" required error={erroDe('posto')}>
            <Selecao
              buscar
              value={postoId}
              vazio="Escolha o posto"
              opcoes={destinos.postos.filter(({ ativo }) => ativo)}
              aoEscolher={setPostoId}
            />
          </CampoForm>
        )}
        {(entrega || devolve) && (
          <CampoForm label="Estado do bem">
            <Selecao value={condicao} opcoes={condicoesDoBem} aoEscolher={setCondicao} />
          </CampoForm>
        )}
        {acao === 'baixa' && (
          <CampoForm label="Motivo" required error={erroDe('motivo')}>
            <Selecao value={motivo} vazio="Escolha" opcoes={motivosDaBaixa} aoEscolher={setMotivo} />
          </CampoForm>
        )}
        <CampoForm label="Observação">
          <CaixaDeTexto rows={2} maxLength={500} value={observacao} aoMudar={setObservacao} />
        </CampoForm>
        <PassoDeConfirmacao
          {...prova}
          de={acao === 'baixa' ? 'autor' : 'recebe'}
          declaracao={declaracao}
          pessoa={quemConfirma()}
          valor={passo}
          aoMudar={setPasso}
          desativado={gravando}
        />
        {desenha && (
          <CapturaDeAssinatura
            key={pessoaId}
            nomeTravado
            nomePadrao={pessoa.nome}
            declaracao={prova.pedeRosto ? null : declaracao}
            valor={assinatura}
            aoMudar={setAssinatura}
          />
        )}
      </div>
    </Gaveta>
  )
}
