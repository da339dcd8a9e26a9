/*
 * Lists the changes in the law that wait for the accountant's decision in the current company. The
 * hook supplies the waiting updates and the published values; each item matches the two again to
 * show which of the accountant's own values stand against the new one. The responsible accountant
 * can go and edit the value or keep it with a written reason, which calls the server function.
 * Other users see the same facts without the actions.
 */
import { useState } from 'react'
import { valorDaBaseEmTexto } from '@/data/base/valores'
import { hoje } from '@/data/calendario/fuso'
import { dataHoraBr, diaBr } from '@/data/calendario/textos'
import type { ValorDoContador } from '@/data/contador/valorDoContador'
import { Selo } from '@/data/ui/avisos/Selo'
import { CampoForm } from '@/data/ui/formulario/CampoForm'
import { CaixaDeTexto } from '@/data/ui/formulario/CampoTexto'
import { Botao } from '@/data/ui/pagina/Botao'
import { Esqueleto } from '@/data/ui/pagina/Esqueleto'
import { useArea } from '../entrar/area'
import { propostaParada } from '../painel/saude'
import { AvisoDaCentral, BotaoDaCentral, useAcaoDaCentral } from '../pecas/acoes'
import { LinkDaArea, LinkDaFonte, TelaDaCentral, VazioDaCentral } from '../pecas/TelaDaCentral'
import { MAXIMO_DO_TEXTO } from '../pedidos/pedidoDeAjuste'
import { secaoDaChave } from '../valores/chaves'
import { MINIMO_DO_MOTIVO } from '../valores/lote'
import { valorPorExtenso } from '../valores/textosDoValor'
import { type AtualizacaoDaLei, passaPorCima } from './atualizacao'
import { manterValor, useAtualizacoesDaLei } from './useAtualizacoesDaLei'

/**
 * Works in two steps: the first button opens the form, the second sends the reason. There is no
 * local "done" state: the item leaves the list when the readings bring the update with a status
 * other than "esperando".
 */
function ManterOMeu({ id }: { id: string }) {
  const { orgId } = useArea()
  const [aberto, setAberto] = useState(false)
  // The button measures this text after trimming, as the server does, so spaces at the ends don't
  // count toward the minimum. The text is sent untrimmed and the server trims it.
  const [justificativa, setJustificativa] = useState('')
  const { indo, erro, rodar } = useAcaoDaCentral()
  if (!aberto)
    return (
      <Botao variante="escritorio" onClick={() => setAberto(true)}>
        Manter o meu valor
      </Botao>
    )
  return (
    <div className="flex w-full flex-col items-start gap-2">
      <CampoForm
        className="self-stretch"
        label="Por que o seu valor continua certo (fica no histórico)"
        hint={`Pelo menos ${MINIMO_DO_MOTIVO} letras.`}
      >
        <CaixaDeTexto rows={2} maxLength={MAXIMO_DO_TEXTO} value={justificativa} aoMudar={setJustificativa} />
      </CampoForm>
      <AvisoDaCentral tom="erro">{erro}</AvisoDaCentral>
      <BotaoDaCentral
        ocupado={!!indo}
        disabled={justificativa.trim().length < MINIMO_DO_MOTIVO}
        onClick={() => rodar(id, () => manterValor({ orgId, atualizacaoId: id, justificativa }), 'manter o valor')}
      >
        Manter o meu valor
      </BotaoDaCentral>
    </div>
  )
}

interface PropsDaAtualizacao {
  atualizacao: AtualizacaoDaLei
  /**
   * The published values of the company, not yet narrowed to this update; the component filters
   * them itself.
   */
  valores: readonly ValorDoContador[]
}

function Atualizacao({ atualizacao, valores }: PropsDaAtualizacao) {
  // This choice shapes the screen; the server function makes its own check with
  // ehContadorResponsavel.
  const { responsavel } = useArea()
  const { id, chave, rotulo, valorNovo, unidade, vigencia, norma, url, criadaEm } = atualizacao
  // More than one value can match. For a change starting on 1 March, a value that ended on 28
  // February is out, while one ending on 1 March or with no end is in. The Set below works on the
  // formatted text, so two values that read the same are printed once.
  const meus = valores.filter(valor => passaPorCima(valor, atualizacao))
  // Without a url the norm is plain text; with a url but an empty norm name, the link reads "Ler a
  // norma".
  return (
    <li className="flex flex-col gap-2 py-3">
      <div>
        <p className="font-medium text-slate-900">
          {rotulo} {propostaParada(criadaEm, hoje()) && <Selo tom="atencao">Parada</Selo>}
        </p>
        <p>
          A lei muda para <b>{valorDaBaseEmTexto(valorNovo, unidade)}</b> a partir de {diaBr(vigencia.inicio)}; nesta
          empresa vale o que você publicou:{' '}
          <b>{[...new Set(meus.map(valor => valorPorExtenso(valor.valor, valor.unidade)))].join(', ')}</b>.
        </p>
        <p className="text-xs text-slate-600">
          {url ? <LinkDaFonte url={url}>{norma || 'Ler a norma'}</LinkDaFonte> : norma} · chegou em{' '}
          {dataHoraBr(criadaEm)}
        </p>
      </div>
      {responsavel ? (
        <div className="flex flex-wrap items-center gap-3">
          <LinkDaArea tela={secaoDaChave(chave)}>Mudar o meu valor</LinkDaArea>
          <ManterOMeu id={id} />
        </div>
      ) : (
        <p className="text-slate-600">Só o contador responsável decide.</p>
      )}
    </li>
  )
}

export function Atualizacoes() {
  const { esperando, valores, carregando, erro } = useAtualizacoesDaLei()
  // The empty message needs a finished reading with no error, otherwise a failed reading would
  // look like "nothing to decide". The list depends on its own length alone, so items already at
  // hand stay visible while loading goes on.
  return (
    <TelaDaCentral tela="atualizacoes" erro={erro}>
      {carregando && <Esqueleto altura="h-16" />}
      {!carregando && !erro && esperando.length === 0 && (
        <VazioDaCentral
          titulo="Nenhuma atualização espera a sua decisão"
          acao={<LinkDaArea tela="retencoes">Ver o que a lei diz hoje</LinkDaArea>}
        >
          Quando a lei mudar uma informação em que você publicou um valor próprio, ela aparece aqui.
        </VazioDaCentral>
      )}
      {esperando.length > 0 && (
        <ul className="cartao divide-y divide-slate-100 py-1 text-sm text-slate-700">
          {esperando.map(atualizacao => (
            <Atualizacao key={atualizacao.id} atualizacao={atualizacao} valores={valores} />
          ))}
        </ul>
      )}
    </TelaDaCentral>
  )
}
