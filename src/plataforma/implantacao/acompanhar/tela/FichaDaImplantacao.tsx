/*
 * Shows one client's rollout from start to sign-off: the steps, the links, what entered the system
 * and the closing term. The data comes from useImplantacao, and until a summary exists the screen
 * only offers to start. Once there is one, the steps and the main button act as navigation, each
 * taking the user to a section lower on the page. This component holds the open link row, so that
 * those shortcuts and the user's own clicks change the same state.
 */
import { ArrowLeft } from 'lucide-react'
import { useEffect, useState } from 'react'
import { agoraEmISO } from '@/data/calendario/fuso'
import { diaBr } from '@/data/calendario/textos'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { ErroComTentar } from '@/data/ui/formulario/ErroComTentar'
import { Botao } from '@/data/ui/pagina/Botao'
import { Cartao } from '@/data/ui/pagina/Cartao'
import { Esqueleto } from '@/data/ui/pagina/Esqueleto'
import { useAuth } from '@/sessao/contexto'
import { mensagemDeErro } from '@/sessao/erros/frases'
import type { LinkDaImplantacao, RespostaDaPergunta } from '../../colecoes'
import { areasNoEstado, proximaAcaoDaImplantacao, situacaoDaImplantacao } from '../../resumo'
import { areasDaImplantacao } from '../../tipos'
import { implantacaoAcao } from '../chamadas'
import { type Etapa, etapasDaImplantacao } from '../etapas'
import { nomesDosItens } from '../nomesDosItens'
import { nomeDaPessoa } from '../pessoasDoLink'
import type { RespostasDasAreas } from '../termo'
import { AreasELinks } from './AreasELinks'
import { destacarElemento } from './destacarElemento'
import { IniciarImplantacao } from './IniciarImplantacao'
import { idDaLinha } from './LinhaDoLink'
import { ListaDeEtapas } from './ListaDeEtapas'
import { ID_DO_QUE_ENTROU, OQueEntrou } from './OQueEntrou'
import { SeloDaSituacao } from './SeloDaSituacao'
import { ID_DO_TERMO, TermoNaFicha } from './TermoNaFicha'
import { useImplantacao } from './useImplantacao'

/**
 * Groups the answers as area id, then perguntaId, then answer. An area without answers still gets
 * an empty object, and when a question repeats within an area the later answer in the list wins.
 */
const porArea = (respostas: readonly RespostaDaPergunta[]): RespostasDasAreas =>
  Object.fromEntries(
    areasDaImplantacao.map(({ id }) => [
      id,
      Object.fromEntries(
        respostas.filter(({ setor }) => setor === id).map(resposta => [resposta.perguntaId, resposta]),
      ),
    ]),
  )

/** O que só o servidor sabe de si: se manda e-mails, e o nome de quem o opera. */
function useDoServidor(orgId: string, comecou: boolean): { enviaEmail?: boolean; operadora?: string } {
  const [lido, setLido] = useState({})
  useEffect(() => {
    // Nothing is asked of the server until the rollout has begun. The effect runs again when
    // comecou turns true.
    if (!comecou) return
    // Each run of the effect has its own flag. The cleanup lowers it, so a reply that arrives
    // after orgId changed or the screen closed is ignored instead of overwriting newer state.
    let vale = true
    // A failure is only logged and both fields stay undefined. The e-mail warning below tests for
    // exactly false, so not knowing does not show it.
    implantacaoAcao({ acao: 'servidor', orgId }).then(
      resposta => vale && setLido(resposta),
      erro => console.warn('[implantacao] o servidor não disse como está', erro),
    )
    return () => {
      vale = false
    }
  }, [orgId, comecou])
  return lido
}

interface Props {
  orgId: string
  nome: string
  aoVoltar: () => void
}

export function FichaDaImplantacao({ orgId, nome, aoVoltar }: Props) {
  const { user, ator } = useAuth()
  const { resumo, links, respostas, aplicacoes, carregando, erro } = useImplantacao(orgId)
  const [aberta, setAberta] = useState<LinkDaImplantacao['setor'] | ''>('')
  // This hook, like the others, must stay above the early returns below, because React needs the
  // same hooks in the same order on every render.
  const { enviaEmail, operadora } = useDoServidor(orgId, !!resumo)
  const agora = agoraEmISO()

  const voltar = (
    <Botao variante="fantasma" icone={<ArrowLeft aria-hidden size={16} />} onClick={aoVoltar} className="self-start">
      Todas as implantações
    </Botao>
  )
  // Order matters here: a failed or pending read may also have no summary, and testing for that
  // first would offer to start a rollout that may already exist.
  if (erro) return <ErroComTentar mensagem={mensagemDeErro(erro, 'ler a implantação')} />
  if (carregando) return <Esqueleto linhas={6} altura="h-14" />
  if (!resumo)
    return (
      <>
        {voltar}
        <IniciarImplantacao orgId={orgId} nome={nome} />
      </>
    )

  // Indexed by perguntaId so that nomesDosItens can look up each value directly instead of
  // searching the list for every question.
  const porPergunta = new Map(respostas.map(resposta => [resposta.perguntaId, resposta]))
  const nomes = nomesDosItens(({ id }) => porPergunta.get(id)?.valor)
  const situacao = situacaoDaImplantacao(resumo, agora)
  // Only the first area in the green state is taken. It is undefined when none is green, and
  // irAsRespostas depends on that.
  const [paraConferir] = areasNoEstado(resumo, 'verde')

  // Opening a row closes the previous one, since aberta holds a single setor. The optional noFoco
  // is a selector handed on to destacarElemento.
  function abrirLinha(setor: LinkDaImplantacao['setor'], noFoco?: string) {
    setAberta(setor)
    destacarElemento(idDaLinha(setor), noFoco)
  }
  // The selector matches the attribute that NovaPessoa puts on its e-mail field, so the two have
  // to change together.
  const irAsPessoas = () => abrirLinha('unificado', '[data-email-novo]')
  // With a green area, its row opens ready to be checked. Without one, the shortcut leads to the
  // people of the single link.
  const irAsRespostas = () => (paraConferir ? abrirLinha(paraConferir.id) : irAsPessoas())
  // Typed by the step ids, so a new step without a destination fails to compile.
  const irParaEtapa: Readonly<Record<Etapa['id'], () => void>> = {
    links: irAsPessoas,
    respostas: irAsRespostas,
    conferencia: irAsRespostas,
    sistema: () => destacarElemento(ID_DO_QUE_ENTROU),
    termo: () => destacarElemento(ID_DO_TERMO),
  }

  // Without a setor it accepts the first link that has someone responsible. The call below tries
  // the single link first and any link after that, and the term receives an empty name if both
  // find nobody.
  const responsavelDe = (setor?: LinkDaImplantacao['setor']) =>
    links.find(link => link.responsavel && (!setor || link.setor === setor))?.responsavel
  const responsavel = responsavelDe('unificado') ?? responsavelDe()
  return (
    <div className="flex flex-col gap-4">
      {voltar}
      <Cartao>
        <div className="mb-4 flex flex-wrap items-center justify-between gap-x-4 gap-y-2">
          <div>
            <h4 className="text-base font-semibold text-slate-900">{resumo.orgNome}</h4>
            <p className="text-sm text-slate-600">
              <SeloDaSituacao situacao={situacao} /> · {resumo.pctGeral ?? 0}% respondido · desde{' '}
              {diaBr(resumo.iniciadaEm)}
            </p>
          </div>
          {situacao !== 'encerrada' && (
            <Botao onClick={situacao === 'concluida' ? irParaEtapa.termo : irAsRespostas}>
              {proximaAcaoDaImplantacao(resumo, agora)}
            </Botao>
          )}
        </div>
        <ListaDeEtapas
          etapas={etapasDaImplantacao({ resumo, links, aplicacoes, agora })}
          aoIr={etapa => irParaEtapa[etapa]()}
        />
      </Cartao>
      {enviaEmail === false && situacao !== 'encerrada' && (
        <Aviso>
          Este servidor ainda não tem como mandar e-mails. As áreas com CPF, salário ou saldo só abrem com um código
          enviado por e-mail: configure-o antes de mandar os links.
        </Aviso>
      )}
      <AreasELinks
        resumo={resumo}
        links={links}
        respostas={respostas}
        nomes={nomes}
        aberta={aberta}
        aoAbrir={setAberta}
        agora={agora}
      />
      <OQueEntrou orgId={orgId} aplicacoes={aplicacoes} encerrada={situacao === 'encerrada'} />
      <TermoNaFicha
        resumo={resumo}
        respostas={porArea(respostas)}
        aplicacoes={aplicacoes}
        responsavel={responsavel ? nomeDaPessoa(responsavel, '') : ''}
        operadora={operadora}
        daPlataforma={ator?.nome ?? user?.email ?? ''}
      />
    </div>
  )
}
