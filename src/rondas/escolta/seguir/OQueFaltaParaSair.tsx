/*
 * Lists what keeps a mission from leaving and opens the window that signs an exception where one
 * is allowed. comoSaiHoje first adjusts the mission with today's date, the records are read for
 * the resulting departure, and the pending items are worked out from both. What the crew still
 * confirms on the phone comes from a separate check and is listed apart.
 */
import { useState } from 'react'
import { hoje } from '@/data/calendario/fuso'
import { oQueFaltaLer } from '@/data/leituras/estado'
import { AguardarLeitura } from '@/data/ui/pagina/AguardarLeitura'
import { Botao } from '@/data/ui/pagina/Botao'
import { CartaoTitulo } from '@/data/ui/pagina/Cartao'
import { SecaoDaPagina } from '@/data/ui/pagina/Pagina'
import { ListaDePendencias } from '../ListaDePendencias'
import { faltasParaIniciar } from '../partidaEVolta'
import { comoSaiHoje, type PendenciaDaEscolta, pendenciasDaMissao, pendenciasQueSeguram } from '../pendencias'
import type { ChaveDaLiberacao, Escolta } from '../tipos'
import { OS_CADASTROS, useCadastrosDaEscolta } from '../useCadastrosDaEscolta'
import { JanelaDaGuarnicaoReduzida, JanelaDaLiberacao } from './JanelaDoTermo'

const TITULO = 'O que falta para sair'

interface Props {
  escolta: Escolta
  podeAgir: boolean
}

export function OQueFaltaParaSair({ escolta, podeAgir }: Props) {
  const saindo = comoSaiHoje(escolta, hoje())
  const cadastros = useCadastrosDaEscolta(escolta.id, saindo.saidaPrevista)
  // One string holds three states: '' for no window, 'guarnicao' for the reduced-crew window, or a
  // funcionarioId for that person's release.
  const [liberando, setLiberando] = useState('')
  // Returns after the hooks, so their order never changes, and before the lists, so unread records
  // are not shown as nothing pending.
  if (oQueFaltaLer(cadastros.leitura))
    return (
      <SecaoDaPagina>
        <CartaoTitulo>{TITULO}</CartaoTitulo>
        <AguardarLeitura leitura={cadastros.leitura} oQue={OS_CADASTROS}>
          {null}
        </AguardarLeitura>
      </SecaoDaPagina>
    )

  const { equipe } = escolta
  const contexto = { ...cadastros, veiculos: cadastros.veiculosPara(equipe) }
  const doPlano = pendenciasQueSeguram(pendenciasDaMissao(saindo, contexto), escolta)
  const naSaida = faltasParaIniciar(escolta)
  // A key about a person ends in a hyphen and the id, so 'cnv-f7' finds f7. With no match the item
  // is treated as the whole crew's, and its button opens the reduced-crew window.
  const donoDe = ({ chave }: PendenciaDaEscolta) =>
    equipe.find(({ funcionarioId }) => chave.endsWith(`-${funcionarioId}`))
  // Offers the documents that are both pending and releasable: if 'curso-f7' is the one such item
  // for f7, the result is ['curso'].
  const liberaveisDe = (id: string) =>
    (['cnv', 'curso'] as const).filter((chave): chave is ChaveDaLiberacao =>
      doPlano.some(pendencia => pendencia.liberavel && pendencia.chave === `${chave}-${id}`),
    )
  const tripulante = equipe.find(({ funcionarioId }) => funcionarioId === liberando)

  return (
    <SecaoDaPagina>
      <CartaoTitulo>{TITULO}</CartaoTitulo>
      {doPlano.length + naSaida.length === 0 && (
        <p className="text-sm text-slate-700">Nada: o chefe da equipe já pode iniciar a missão no telefone.</p>
      )}
      <ListaDePendencias
        pendencias={doPlano}
        acao={pendencia => {
          if (!podeAgir || !pendencia.liberavel) return null
          const dono = donoDe(pendencia)
          return (
            <Botao variante="escritorio" onClick={() => setLiberando(dono?.funcionarioId ?? 'guarnicao')}>
              {dono ? 'Liberar em emergência' : 'Autorizar guarnição reduzida'}
            </Botao>
          )
        }}
      />
      {naSaida.length > 0 && (
        <details className="mt-2 text-sm">
          <summary className="cursor-pointer text-slate-700">
            A guarnição ainda confirma no telefone ({naSaida.length})
          </summary>
          <ListaDePendencias pendencias={naSaida} />
        </details>
      )}
      {tripulante && (
        <JanelaDaLiberacao
          escolta={escolta}
          tripulante={tripulante}
          liberaveis={liberaveisDe(liberando)}
          aoFechar={() => setLiberando('')}
        />
      )}
      {liberando === 'guarnicao' && <JanelaDaGuarnicaoReduzida escolta={escolta} aoFechar={() => setLiberando('')} />}
    </SecaoDaPagina>
  )
}
