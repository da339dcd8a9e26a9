/*
 * Shows everything about one person in eSocial inside a window: the situation, what is missing,
 * the timeline, the certificates and what to do. CartaoDaPessoa reads the person once and passes
 * the same reading down to the blocks, so they all work on the same events and environment. Corpo
 * waits for that reading and decides which blocks appear. Pendencias holds the only local state,
 * namely the open panel and the leave being edited.
 */
import { type ReactNode, useState } from 'react'
import { nomeDoAmbiente } from '@/cadastro/esocial/ambiente'
import type { Funcionario } from '@/cadastro/tipos'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { Selo } from '@/data/ui/avisos/Selo'
import { ErroComTentar } from '@/data/ui/formulario/ErroComTentar'
import { BlocoDaJanela, Janela } from '@/data/ui/janelas/Janela'
import { Botao } from '@/data/ui/pagina/Botao'
import { Esqueleto } from '@/data/ui/pagina/Esqueleto'
import { LinkDeRota } from '@/data/ui/pagina/LinkDeRota'
import { mensagemDeErro } from '@/sessao/erros/frases'
import { fraseDoEnquadramento } from '../../central/fraseDoEnquadramento'
import { ListaDoPorGerar } from '../../central/PorGerar'
import { SeloDoEvento } from '../../central/pecas'
import type { PropsDaAba } from '../../central/useCentral'
import { CorrigirDataDeAdmissao } from '../contratacao/CorrigirDataDeAdmissao'
import { PainelCancelarDesligamento } from '../desligamento/PainelCancelarDesligamento'
import { PainelReintegracao } from '../desligamento/PainelReintegracao'
import { situacaoDaPessoaNoEsocial } from '../ficha/situacaoDaFichaNoEsocial'
import { Coluna } from '../pecas'
import { PainelDaTransferencia } from '../transferencia/PainelDaTransferencia'
import { TransferenciaFeita } from '../transferencia/TransferenciaFeita'
import { type PropsDaPessoa, usePessoaNoEsocial } from '../usePessoaNoEsocial'
import { AfastamentosInformados } from './AfastamentosInformados'
import { AtestadosNoEsocial } from './AtestadosNoEsocial'
import { BotaoDaPendencia } from './BotaoDaPendencia'
import { FeriasNoEsocial } from './FeriasNoEsocial'
import { type AfastamentoAberto, JanelaDoAfastamento, novoAfastamento } from './JanelaDoAfastamento'
import { LISTA, Linha } from './LinhaDoAfastamento'
import { linhaDoTempoDaPessoa } from './linhaDoTempoDaPessoa'
import { type IdDaPendencia, pendenciasDaPessoa } from './pendenciasDaPessoa'

type Props = PropsDaPessoa & PropsDaAba

/**
 * Lists what can be done for the person, with the matching panel opening under its own row.
 */
function Pendencias(props: Props) {
  const { pessoa, central } = props
  // Holds a single id, so opening one panel closes the other.
  const [painel, setPainel] = useState<IdDaPendencia | null>(null)
  // Filled from two places: the button for a new leave, and the list of informed leaves when one
  // is corrected or ended. Both end in the same window.
  const [afastamento, setAfastamento] = useState<AfastamentoAberto | null>(null)
  // Covers only the ids that open a panel; the others are resolved by BotaoDaPendencia with a
  // link, the assistant or the leave window. Creating these elements is cheap, since React mounts
  // just the one placed in the open row. An id that reaches aoAbrirPainel without an entry here
  // would open an empty box.
  const paineis: Partial<Record<IdDaPendencia, ReactNode>> = {
    ferias: <FeriasNoEsocial {...props} />,
    corrigirAfastamento: <AfastamentosInformados {...props} aoAbrir={setAfastamento} />,
    dataDeAdmissao: <CorrigirDataDeAdmissao pessoa={pessoa} />,
    cancelarDesligamento: <PainelCancelarDesligamento pessoa={pessoa} />,
    reintegrar: <PainelReintegracao pessoa={pessoa} />,
    transferirSaida: <PainelDaTransferencia {...props} aoFeito={() => setPainel(null)} />,
  }
  // The second argument tells whether there is more than one company.
  const pendencias = pendenciasDaPessoa(pessoa, central.empresas.length > 1)
  if (!pendencias.length) return null
  // Clicking the button of the open panel sets the id back to null and closes it. The leave window
  // stays outside the list, so it does not depend on which row is open.
  return (
    <BlocoDaJanela titulo="O que fazer">
      <ul className={LISTA}>
        {pendencias.map(a => (
          <Linha
            key={a.id}
            apoio={a.texto}
            acoes={
              <>
                <BotaoDaPendencia
                  a={a}
                  f={pessoa.ficha}
                  aoAbrirPainel={id => setPainel(id === painel ? null : id)}
                  aoAfastar={() => setAfastamento(novoAfastamento())}
                />
                {painel === a.id && (
                  <div className="mt-1 min-w-0 basis-full rounded-lg bg-slate-50 p-3">{paineis[a.id]}</div>
                )}
              </>
            }
          >
            {a.titulo} {a.urgente && <Selo tom="atencao">Pede ação</Selo>}
          </Linha>
        ))}
      </ul>
      {afastamento && (
        <JanelaDoAfastamento f={pessoa.ficha} aberto={afastamento} aoFechar={() => setAfastamento(null)} />
      )}
    </BlocoDaJanela>
  )
}

function LinhaDoTempo({ pessoa, central }: Props) {
  // Takes the environment along with the events, which is why the empty message speaks of this
  // environment only.
  const itens = linhaDoTempoDaPessoa(pessoa.eventos, pessoa.ambiente)
  // The version appears only from the second one on, and the receipt only when there is one; the
  // filter drops the missing parts before joining.
  return (
    <BlocoDaJanela titulo="Linha do tempo no eSocial" apoio={!itens.length && 'Nenhum evento neste ambiente.'}>
      <ol className={LISTA}>
        {itens.map(item => (
          <Linha
            key={item.id}
            apoio={[item.codigo, item.versao > 1 && `versão ${item.versao}`, item.recibo && `recibo ${item.recibo}`]
              .filter(Boolean)
              .join(' · ')}
            acoes={
              <>
                <SeloDoEvento evento={item} />
                <Botao variante="escritorio" onClick={() => central.abrirEvento(item)}>
                  abrir
                </Botao>
              </>
            }
          >
            {item.titulo}
          </Linha>
        ))}
      </ol>
    </BlocoDaJanela>
  )
}

/**
 * pelaLotacao is taken out of the props because only the classification phrase uses it; the rest
 * goes on to the inner blocks.
 */
function Corpo({ pelaLotacao, ...props }: Props & { pelaLotacao: boolean }) {
  const { pessoa, central } = props
  // The error comes before the loading state, so a reading that failed does not stay behind the
  // skeleton.
  if (pessoa.erro) return <ErroComTentar mensagem={mensagemDeErro(pessoa.erro, 'ler o eSocial desta pessoa')} />
  if (pessoa.carregando) return <Esqueleto linhas={8} />
  // The central holds the events to be generated for more than one person, so they are narrowed to
  // this one.
  const porGerar = central.porGerar.filter(um => um.funcionarioId === pessoa.ficha.id)
  // vai governs much of the card: without it, the situation, the certificates and the list of what
  // to do are left out, while the explanation and the timeline remain.
  const { vai, texto, aviso } = fraseDoEnquadramento(pessoa.ficha, pelaLotacao)
  // The certificates also need an environment other than 'desligado', and the list of actions
  // needs permission to act. Someone who may only look still sees the situation, the timeline and
  // the certificates.
  return (
    <>
      <BlocoDaJanela>
        <Coluna>
          {vai && <p className="text-slate-900">{situacaoDaPessoaNoEsocial(pessoa).frase}</p>}
          <p>
            {texto}{' '}
            <LinkDeRota to={`/app/funcionarios?ficha=${pessoa.ficha.id}&aba=contrato`}>Abrir a ficha</LinkDeRota>
          </p>
          {aviso && <Aviso>Vínculo: {aviso}.</Aviso>}
        </Coluna>
      </BlocoDaJanela>
      {porGerar.length > 0 && (
        <BlocoDaJanela titulo="Falta dado para gerar">
          <ListaDoPorGerar central={central} eventos={porGerar} semNome />
        </BlocoDaJanela>
      )}
      <TransferenciaFeita {...props} />
      <LinhaDoTempo {...props} />
      {vai && pessoa.ambiente !== 'desligado' && <AtestadosNoEsocial {...props} />}
      {vai && central.podeAgir && <Pendencias {...props} />}
    </>
  )
}

interface PropsDoCartao extends PropsDaAba {
  f: Funcionario
  pelaLotacao: boolean
  aoFechar: () => void
}

/**
 * resto carries central and pelaLotacao straight to Corpo.
 */
export function CartaoDaPessoa({ f, aoFechar, ...resto }: PropsDoCartao) {
  // Called here and not in Corpo because the subtitle also needs the company and the environment.
  const pessoa = usePessoaNoEsocial(f)
  const subtitulo = `${pessoa.empresa?.nome ?? 'Sem empresa'} · ${nomeDoAmbiente(pessoa.ambiente)}`
  // The window is drawn around Corpo, so the name and the close button are there even while the
  // reading is under way or after it fails.
  return (
    <Janela open size="lg" title={f.nome} subtitulo={subtitulo} aoFechar={aoFechar}>
      <Corpo pessoa={pessoa} {...resto} />
    </Janela>
  )
}
