/*
 * Shows, for a payroll already closed, what would come out differently if it were calculated
 * today, and lets the user settle it without reopening the month. The outer component checks the
 * reader's reach and draws one panel per closed payroll on screen. In the panel, the changes found
 * by useMudancasDepoisDoPagamento are split into notices common to everyone and a list of people,
 * whose marks decide who goes into the next payroll or a complementary one. Both routes share the
 * same marks, so the order of use matters: launching keeps those who have left marked for the
 * complementary payroll.
 */
import { useState } from 'react'
import { mesBr } from '@/data/calendario/textos'
import { pluralizar } from '@/data/texto/basico'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { LinhaDeMarcar } from '@/data/ui/formulario/linhas'
import { ListaLonga } from '@/data/ui/listas/ListaLonga'
import { useMarcados } from '@/data/ui/listas/useMarcados'
import { Botao } from '@/data/ui/pagina/Botao'
import { CabecalhoDoCartao } from '@/data/ui/pagina/Cartao'
import { useAuth } from '@/sessao/contexto'
import { motivoDoErro } from '@/sessao/erros/frases'
import { atorPode } from '@/sessao/permissoes/ator'
import { veTodosOsLocais } from '@/sessao/permissoes/limites'
import type { ContextoDaFolha } from '../calculo/contexto'
import type { PessoaDaPrevia } from '../calculo/pessoaDaPrevia'
import { cuidaDaFolha, fechaAFolha } from '../direitos'
import { type FolhaFechada, pessoaReabertaNaFolha } from '../folhaFechada'
import { fechamentosNaTela } from '../previa/fechamentosNaTela'
import type { Previa } from '../previa/tipos'
import { ComplementaresDoMes } from './ComplementaresDoMes'
import { separarOQueEDeTodos } from './diferencasDeTodos'
import { JanelaDaComplementar } from './JanelaDaComplementar'
import { propostasEscolhidas } from './linhaComplementarDaPessoa'
import type { MudancasDepoisDoPagamento } from './mudancasDepoisDoPagamento'
import { PessoaComDiferenca } from './PessoaComDiferenca'
import { useAcoesDasDiferencas } from './useAcoesDasDiferencas'
import { useMudancasDepoisDoPagamento } from './useMudancasDepoisDoPagamento'

export function CorrigirSemReabrir({ previa }: { previa: Previa }) {
  const { ator } = useAuth()
  const { contexto, pessoas, erro } = previa
  // Quem só vê alguns postos refaz a conta sem as outras lotações: veria diferenças que não existem.
  if (erro || !ator || !veTodosOsLocais(ator)) return null
  // The key is the closing's id, so the marks belong to one payroll and do not pass to another
  // when the list changes.
  return fechamentosNaTela(previa).map(({ fechada, deQuem }) => (
    <Painel
      key={fechada.id}
      contexto={contexto}
      fechada={fechada}
      pessoas={pessoas}
      titulo={`Corrigir sem reabrir${deQuem ? ` — ${deQuem}` : ''}`}
    />
  ))
}

/**
 * Zero counts are falsy and drop out of the sentence: 3 people to review, 1 already settled and no
 * others give "Diferenças do mês fechado: 3 pessoas a rever. 1 com a diferença já acertada."
 */
const contagens = ({ itens, jaLancadas, dispensadas, soCadastro }: MudancasDepoisDoPagamento): string =>
  [
    itens.length
      ? `Diferenças do mês fechado: ${pluralizar(itens.length, 'pessoa', 'pessoas')} a rever.`
      : 'Nada a acertar.',
    jaLancadas && `${jaLancadas} com a diferença já acertada.`,
    dispensadas && `${dispensadas} em que não era erro.`,
    soCadastro && `${soCadastro} com mudança só no cadastro.`,
  ]
    .filter(Boolean)
    .join(' ')

interface Props {
  titulo: string
  contexto: ContextoDaFolha
  fechada: FolhaFechada
  pessoas: readonly PessoaDaPrevia[]
}

function Painel({ titulo, contexto, fechada, pessoas }: Props) {
  // The assertion relies on CorrigirSemReabrir, which draws no panel without an ator.
  const ator = useAuth().ator!
  const { mudancas, acertos, complementares, emDia, erro } = useMudancasDepoisDoPagamento(contexto, fechada, pessoas)
  const { lancando, lancar, dispensar } = useAcoesDasDiferencas(fechada.competencia)
  const escolhidas = useMarcados()
  const comAfastamento = useMarcados()
  const [complementando, setComplementando] = useState(false)
  if (erro)
    return (
      <Aviso gravidade="impede" papel="alert">
        Não consegui conferir o que mudou depois do pagamento ({motivoDoErro(erro)}).
      </Aviso>
    )
  // Nothing is drawn until both have arrived; the hooks above have already run by then, as React
  // requires.
  if (!mudancas || !acertos) return null

  const { itens, destino } = mudancas
  const { frases, soIsso, deCadaUma } = separarOQueEDeTodos(itens, fechada.competencia)
  const lanca = cuidaDaFolha(ator)
  // A separate right from lanca: it opens the complementary payroll, its cancellation and the
  // dismissal of differences, while lanca opens the marking and the launch.
  const doDp = fechaAFolha(ator)
  const escolha = { podeAfastamento: atorPode(ator, 'folhaRefazerAfastamento'), comAfastamento: comAfastamento.ids }
  const reaberta = (id: string) => pessoaReabertaNaFolha(fechada, id)
  // Without the right to launch this is empty, and the actions and the group mark vanish with it.
  // People already reopened in this payroll are left out, as are those with nothing proposed.
  const aAcertar = lanca ? itens.filter(d => d.propostas.length && !reaberta(d.funcionarioId)) : []
  // O que se lançou à mão pode ser a mesma diferença: quem o tem marca-se uma por uma.
  const semNadaAMao = aAcertar.filter(d => !d.aMaoCentavos)
  // Derived from aAcertar, so a mark left on someone who no longer qualifies has no effect.
  const marcadas = aAcertar.filter(d => escolhidas.ids.has(d.funcionarioId))
  // Requires current data, no launch under way and at least one person with a chosen proposal; an
  // empty selection therefore disables the button.
  const podeAgir = (pessoas: typeof marcadas) =>
    emDia && !lancando && pessoas.some(d => propostasEscolhidas(d, escolha).length)
  // Whoever has left has no next payroll to receive the difference, so the launch skips them.
  const naFolha = marcadas.filter(d => !d.saiuEm)

  // With Ana gone and Bia employed, both marked, Bia is launched and unmarked while Ana stays
  // marked.
  async function lancarAsMarcadas() {
    if (acertos) await lancar({ ...escolha, pessoas: naFolha, destino, acertos })
    // Quem já saiu continua marcado, para a complementar.
    escolhidas.definir(marcadas.flatMap(d => (d.saiuEm ? d.funcionarioId : [])))
  }

  // The launch button disappears when everyone to be settled has left; the complementary one
  // depends on doDp.
  const acoes = aAcertar.length > 0 && (
    <>
      {doDp && (
        <Botao variante="secundario" disabled={!podeAgir(marcadas)} onClick={() => setComplementando(true)}>
          Pagar numa folha complementar
        </Botao>
      )}
      {aAcertar.some(d => !d.saiuEm) && (
        <Botao disabled={!podeAgir(naFolha)} onClick={lancarAsMarcadas}>
          {lancando ? 'Lançando…' : `Lançar na folha ${destino ? `de ${mesBr(destino)}` : 'seguinte'}`}
        </Botao>
      )}
    </>
  )
  // The dismissal button sits on the first notice alone because it covers all of soIsso at once.
  // The group mark adds to the marks already made, but unticking it clears them all, including
  // those of people with entries made by hand.
  return (
    <section
      aria-label={titulo}
      aria-busy={!emDia}
      className="cartao [&>div:first-child]:mb-0 [&>div:first-child]:border-0 [&>div:only-child]:pb-0"
    >
      <CabecalhoDoCartao
        apoio={`${mesBr(fechada.competencia)} continua como foi pago. ${contagens(mudancas)}`}
        acoes={acoes}
      >
        {titulo}
      </CabecalhoDoCartao>
      {frases.map((frase, i) => (
        <Aviso
          key={frase}
          acoes={
            i === 0 &&
            doDp &&
            soIsso.length > 0 && (
              <Botao variante="escritorio" onClick={() => dispensar(soIsso)}>
                Não é erro
              </Botao>
            )
          }
        >
          {frase}
        </Aviso>
      ))}
      {semNadaAMao.length > 1 && (
        <LinhaDeMarcar
          checked={semNadaAMao.every(d => escolhidas.ids.has(d.funcionarioId))}
          aoMudar={todas =>
            escolhidas.definir(todas ? [...escolhidas.ids, ...semNadaAMao.map(d => d.funcionarioId)] : [])
          }
        >
          Todas as {semNadaAMao.length} com valor a acertar
          {semNadaAMao.length < aAcertar.length && ' e nada lançado à mão'}
        </LinhaDeMarcar>
      )}
      {deCadaUma.length > 0 && (
        <ListaLonga itens={deCadaUma} idDe={d => d.funcionarioId} alturaDoItem={90}>
          {d => (
            <PessoaComDiferenca
              d={d}
              reaberta={reaberta(d.funcionarioId)}
              escolha={lanca ? escolhidas.marca(d.funcionarioId) : undefined}
              afastamento={lanca && escolha.podeAfastamento ? comAfastamento.marca(d.funcionarioId) : undefined}
              aoDispensar={doDp ? () => dispensar(itens.filter(um => um.funcionarioId === d.funcionarioId)) : undefined}
            />
          )}
        </ListaLonga>
      )}
      <ComplementaresDoMes complementares={complementares} contexto={contexto} podeCancelar={doDp} />
      {complementando && (
        <JanelaDaComplementar
          contexto={contexto}
          fechada={fechada}
          acertos={acertos}
          escolha={escolha}
          pessoas={marcadas}
          aoFechar={gravou => {
            // Closing without saving keeps the marks, so the choice can be resumed; after a save
            // they are cleared.
            setComplementando(false)
            if (gravou) escolhidas.definir([])
          }}
        />
      )}
    </section>
  )
}
