/*
 * Lists the public registration and update links and lets permitted users create, replace, revoke,
 * reactivate or promote them. The panel counts the working links and opens into one section per
 * type, whose rows are derived from the configuration received as a prop. Every change follows one
 * path: a question that demands a reason, then a server call, whose returned sentence is handed to
 * gravar. Nothing here edits the configuration locally, so the rows change only when a new config
 * arrives.
 */
import { noServidor } from '@nuvem/cliente/funcoes'
import { Link2 } from 'lucide-react'
import { useState } from 'react'
import { dataHoraBr, quantidadeComNome } from '@/data/calendario/textos'
import { AvisoEmLinha } from '@/data/ui/avisos/Aviso'
import { Selo, type Tom } from '@/data/ui/avisos/Selo'
import { useGravacao } from '@/data/ui/avisos/useGravacao'
import { ErroComTentar } from '@/data/ui/formulario/ErroComTentar'
import { type PedidoDeTexto, pedirTexto } from '@/data/ui/janelas/perguntas'
import { Botao } from '@/data/ui/pagina/Botao'
import { Cartao } from '@/data/ui/pagina/Cartao'
import { BotaoCopiarLink } from '@/ponto/aparelhos/BotaoCopiarLink'
import { avisoDoEnderecoLocal } from '@/sessao/ajustes'
import { useAuth } from '@/sessao/contexto'
import { mensagemDeErro } from '@/sessao/erros/frases'
import {
  conjuntoDe,
  type LinhaDoLink,
  type LinksDosEventos,
  linhasDosLinks,
  MOTIVO_MINIMO,
  type PedidoDoLink,
  ROTULOS_DOS_LINKS,
  type TipoDeLink,
  tokensQueValem,
} from './conjuntoDeLinks'
import { enderecoDoLink } from './enderecos'
import { QUEM_CUIDA_DOS_LINKS } from './quemCuida'

const mudarLinksPublicos = noServidor<typeof import('./servidor/mudarLinksPublicos.funcao')>('mudarLinksPublicos')

/**
 * Order of the sections on screen, and also the list the count runs over.
 */
const TIPOS: readonly TipoDeLink[] = ['cadastro', 'atualizacao']
/**
 * Being a Record over the situations, it stops compiling if a new one is added without a label and
 * tone.
 */
const SITUACOES: Record<LinhaDoLink['situacao'], [string, Tom]> = {
  atual: ['atual', 'ok'],
  vale: ['ainda vale', 'info'],
  revogado: ['revogado', 'neutro'],
}

type Acao = PedidoDoLink['acao']

/**
 * Wording of the confirmation for each action, spread into the reason prompt. The messages state
 * the main rule to the user: a new or promoted link leaves the previous one working, and only
 * revoking stops one.
 */
const PERGUNTAS: Record<Acao, Pick<PedidoDeTexto, 'titulo' | 'mensagem' | 'tom' | 'confirmar'>> = {
  criar: { titulo: 'Criar o link?', confirmar: 'Criar o link' },
  gerar: {
    titulo: 'Gerar um link novo?',
    mensagem: 'O link de agora continua valendo para quem já o recebeu.',
    confirmar: 'Gerar link novo',
  },
  revogar: {
    titulo: 'Revogar este link?',
    mensagem: 'Quem tiver este endereço não consegue mais usá-lo.',
    tom: 'perigo',
    confirmar: 'Revogar o link',
  },
  reativar: {
    titulo: 'Reativar este link?',
    mensagem: 'Quem tem este endereço volta a conseguir usar.',
    confirmar: 'Reativar o link',
  },
  tornarAtual: {
    titulo: 'Fazer deste o link atual?',
    mensagem: 'É ele que se copia daqui em diante. O anterior continua valendo.',
    confirmar: 'Tornar atual',
  },
}

/**
 * Offers just what mudarLinks accepts for each situation: promotion needs a link that is valid but
 * not current, and reactivation needs a revoked one. If the rules change there, this table has to
 * follow, or buttons will lead to refusals.
 */
const ACOES_DA_LINHA: Record<LinhaDoLink['situacao'], [Acao, string][]> = {
  atual: [['revogar', 'Revogar']],
  vale: [
    ['tornarAtual', 'Tornar atual'],
    ['revogar', 'Revogar'],
  ],
  revogado: [['reativar', 'Reativar']],
}

interface Props {
  config: LinksDosEventos | null
  carregado: boolean
  erro: Error | null
  podeGerir: boolean
  comecaAberto?: boolean
}

export function PainelDosLinksPublicos({ config, carregado, erro, podeGerir, comecaAberto = false }: Props) {
  // Read on the first render only; a later change of comecaAberto does not open or close the
  // panel.
  const [aberto, setAberto] = useState(comecaAberto)
  // Adds both types: a current registration link with two older valid ones, plus one update link,
  // counts 4. Revoked links stay out.
  const valendo = TIPOS.reduce((soma, tipo) => soma + tokensQueValem(conjuntoDe(config, tipo)).length, 0)
  // The local address notice is asked for only when some link works, since otherwise there is
  // nothing to hand out.
  const soDaqui = valendo > 0 && avisoDoEnderecoLocal()
  const contagem = valendo ? quantidadeComNome(valendo, 'link valendo', 'links valendo') : 'nenhum no ar'
  return (
    <Cartao>
      <button
        type="button"
        aria-expanded={aberto}
        onClick={() => setAberto(!aberto)}
        className="alvo flex w-full flex-wrap items-center gap-x-3 text-left"
      >
        <Link2 aria-hidden size={18} className="text-slate-500" />
        <span className="font-medium text-slate-900">Links públicos de cadastro</span>
        <span className="text-sm text-slate-600">
          {erro ? 'não consegui ler' : carregado ? contagem : 'carregando…'}
        </span>
        <span className="ml-auto text-sm font-medium text-marca-700">{aberto ? 'Fechar' : 'Ver e gerenciar'}</span>
      </button>
      {aberto && erro && <ErroComTentar className="mt-3" mensagem={mensagemDeErro(erro, 'ler os links')} />}
      {aberto && !erro && !carregado && <p className="mt-3 text-sm text-slate-600">Carregando os links…</p>}
      {aberto && !erro && carregado && (
        <div className="mt-4 flex flex-col gap-5">
          {TIPOS.map(tipo => (
            <LinksDoTipo key={tipo} tipo={tipo} config={config} podeGerir={podeGerir} />
          ))}
          {soDaqui && <AvisoEmLinha>{soDaqui}</AvisoEmLinha>}
          <p className="text-sm text-slate-600">
            Um link distribuído nunca cai sozinho: só deixa de valer quando alguém o revoga aqui, com motivo.
            {!podeGerir && ` ${QUEM_CUIDA_DOS_LINKS}`}
          </p>
        </div>
      )}
    </Cartao>
  )
}

/**
 * Each type has its own gravar, so a save in progress disables the buttons of its own section and
 * not the other's.
 */
function LinksDoTipo({ tipo, config, podeGerir }: { tipo: TipoDeLink } & Pick<Props, 'config' | 'podeGerir'>) {
  const { ator } = useAuth()
  const { gravar, gravando } = useGravacao()
  const linhas = linhasDosLinks(config, tipo)
  const temValido = tokensQueValem(conjuntoDe(config, tipo)).length > 0
  // One function serves the header button and the rows. The header passes no token, because a new
  // link has none yet; the rows pass the token they act on.
  const mudar = (acao: Acao, token?: string) =>
    gravar(async () => {
      // The minimum length is the constant mudarLinks checks, so the prompt and the rule stay in
      // step.
      const motivo = await pedirTexto({
        ...PERGUNTAS[acao],
        rotulo: 'Motivo',
        ajuda: 'Fica no histórico do link.',
        umaLinha: true,
        minimo: MOTIVO_MINIMO,
        maximo: 300,
      })
      // No reason means no call, and the links stay as they were.
      if (motivo === null) return null
      return (await mudarLinksPublicos({ tipo, acao, motivo, token })).aviso
    }, 'mudar o link')
  // Must agree with mudarLinks, which refuses 'criar' while any link of the type is valid. If the
  // current one was revoked but an older one still works, this is 'gerar'.
  const nova: Acao = temValido ? 'gerar' : 'criar'

  return (
    <section>
      <div className="flex flex-wrap items-center justify-between gap-2">
        <h3 className="text-sm font-semibold text-slate-900">{ROTULOS_DOS_LINKS[tipo]}</h3>
        {podeGerir && (
          <Botao variante="escritorio" disabled={gravando} onClick={() => void mudar(nova)}>
            {temValido ? 'Gerar link novo' : 'Criar o link'}
          </Botao>
        )}
      </div>
      {!linhas.length && <p className="mt-1 text-sm text-slate-600">Nenhum link criado.</p>}
      <ul className="divide-y divide-slate-100">
        {linhas.map(linha => {
          const { token, situacao } = linha
          const [rotulo, tom] = SITUACOES[situacao]
          // Built from the viewer's organisation and the token; the row shows this same text and
          // the copy button receives it.
          const endereco = enderecoDoLink(tipo, ator?.orgId ?? '', token)
          return (
            <li key={token} className="flex flex-wrap items-center gap-x-3 gap-y-2 py-2.5 text-sm">
              <Selo tom={tom}>{rotulo}</Selo>
              <div className="min-w-0 flex-1 basis-64">
                <p className="truncate font-mono text-xs text-slate-800">{endereco}</p>
                <p className="text-xs text-slate-600">{historiaDoLink(linha)}</p>
              </div>
              <div className="flex items-center gap-1">
                {situacao !== 'revogado' && <BotaoCopiarLink link={endereco} deQue={ROTULOS_DOS_LINKS[tipo]} />}
                {podeGerir &&
                  ACOES_DA_LINHA[situacao].map(([acao, nome]) => (
                    <Botao key={acao} variante="escritorio" disabled={gravando} onClick={() => void mudar(acao, token)}>
                      {nome}
                    </Botao>
                  ))}
              </div>
            </li>
          )
        })}
      </ul>
    </section>
  )
}

/**
 * linhasDosLinks fills revogadoEm only for links that are revoked now, so a reactivated link goes
 * back to telling its creation. A revoked link with no recorded revocation also falls through to
 * the lines below.
 */
function historiaDoLink(linha: LinhaDoLink): string {
  if (linha.revogadoEm)
    return `Revogado em ${dataHoraBr(linha.revogadoEm)} por ${linha.revogadoPor}: ${linha.motivoDaRevogacao}`
  // Covers tokens that are in the lists but have no creation entry in the history, whose date and
  // author would be null.
  return linha.semHistorico
    ? 'Sem registro de quem criou.'
    : `Criado em ${dataHoraBr(linha.criadoEm)} por ${linha.criadoPor}: ${linha.motivo}`
}
