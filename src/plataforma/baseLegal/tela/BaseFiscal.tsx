/*
 * Shows the administration screen for the legal base: publications made, page readings waiting to
 * be checked, the agent panel and the source map. `BaseFiscal` holds the loaded data and the one
 * open window; the row components own neither and report clicks through callbacks. Whatever
 * changes data calls `aoMudar`, which loads everything again instead of patching the lists
 * locally. An error in reading the values blocks publishing, advancing and undoing, but the rest
 * of the screen still appears.
 */
import { useState } from 'react'
import { proximoEstagio, rotulosDaConfianca, rotulosDosEstagios } from '@/contador/valores/agente'
import type { BaseParaCalculo } from '@/data/base/linhas'
import { hoje } from '@/data/calendario/fuso'
import { dataHoraBr } from '@/data/calendario/textos'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { useGravacao } from '@/data/ui/avisos/useGravacao'
import { Botao } from '@/data/ui/pagina/Botao'
import { Cartao, CartaoTitulo } from '@/data/ui/pagina/Cartao'
import { Esqueleto } from '@/data/ui/pagina/Esqueleto'
import { MensagemVazia } from '@/data/ui/pagina/Vazio'
import { mudarAgente } from '../chamadas'
import { type FormularioDePublicacao, formularioDaPublicacao } from '../formularioDePublicacao'
import type { LeituraDaFonte, PropostaDaLeitura } from '../leitura'
import { rotuloDaChave, textoDaPropagacao, textosDaPublicacao } from '../textosDaBase'
import type { PublicacaoNaBase } from '../tipos'
import { JanelaDePublicacao } from './JanelaDePublicacao'
import { JanelaDeDesfazer, JanelaDoEstagio } from './JanelasDaPublicacao'
import { MapaDeFontes } from './MapaDeFontes'
import { PainelDoAgente } from './PainelDoAgente'
import { type BaseFiscalLida, baseDaSecao, useBaseFiscal } from './useBaseFiscal'

/**
 * One state value covers all the windows, so two can't be open at once, and `qual` tells which
 * data comes with it. `proposta` is null when the form starts blank.
 */
type JanelaAberta =
  | { qual: 'publicar'; inicial: FormularioDePublicacao; proposta: PropostaDaLeitura | null }
  | { qual: 'estagio' | 'desfazer'; publicacao: PublicacaoNaBase }

/**
 * `impedimento` is both switch and explanation: when it has text, the row's buttons are disabled
 * and show it as their title. `abrir` passes only the kind of window, since the parent already
 * knows the publication.
 */
interface PropsDaLinha {
  publicacao: PublicacaoNaBase
  base: BaseParaCalculo
  clientes: BaseFiscalLida['clientes']
  impedimento?: string
  abrir: (qual: 'estagio' | 'desfazer') => void
}

/**
 * An undone publication keeps its row but loses both buttons. At the last stage `proximo` is
 * empty, so only the undo button is left.
 */
function LinhaDaPublicacao({ publicacao, base, clientes, impedimento, abrir }: PropsDaLinha) {
  // A client missing from the loaded list is shown by its id, so the text doesn't end up with a
  // gap.
  const nomeDoCliente = (id: string) => clientes.find(cliente => cliente.id === id)?.nome ?? id
  const { rotulo, resto, situacao } = textosDaPublicacao(publicacao, base.definicoes, nomeDoCliente)
  const propagacao = textoDaPropagacao(publicacao.atualizacoes)
  const proximo = proximoEstagio(publicacao.degrau)
  // `as const` keeps the variant as a literal type; as a plain string it could fail the button's
  // own type when spread.
  const doBotao = { variante: 'escritorio', disabled: !!impedimento, title: impedimento } as const
  return (
    <li className="flex flex-wrap items-center gap-x-3 gap-y-2 py-2.5">
      <div className="min-w-0 flex-1 basis-72">
        <p className="text-slate-900">
          <b className="font-semibold">{rotulo}</b>
          {resto}
        </p>
        <p className="text-xs text-slate-600">{situacao}</p>
        {propagacao && (
          <p
            className={
              publicacao.atualizacoes?.situacao === 'repetindo' ? 'text-xs text-amber-800' : 'text-xs text-slate-600'
            }
          >
            {propagacao}
          </p>
        )}
      </div>
      {!publicacao.desfeitaEm && (
        <div className="flex flex-wrap gap-2">
          {proximo && (
            <Botao {...doBotao} onClick={() => abrir('estagio')}>
              Passar para: {rotulosDosEstagios[proximo]}
            </Botao>
          )}
          <Botao {...doBotao} onClick={() => abrir('desfazer')}>
            Desfazer
          </Botao>
        </div>
      )}
    </li>
  )
}

/**
 * `indice` is the proposal's position in `leitura.propostas`. It goes along with the proposal so
 * that the publication can point back to it, so the list must not be filtered or sorted before it
 * is numbered.
 */
interface PropsDaLeitura {
  leitura: LeituraDaFonte
  base: BaseParaCalculo
  impedimento?: string
  conferir: (proposta: PropostaDaLeitura, indice: number) => void
  aoMudar: () => void
}

/**
 * Lists a reading's proposals, each with its own button until it has a `publicacaoId`. Dismissing
 * acts on the whole reading, not on one proposal, and stays available even when publishing is
 * blocked.
 */
function LeituraAConferir({ leitura, base, impedimento, conferir, aoMudar }: PropsDaLeitura) {
  const { gravar, gravando } = useGravacao()
  const dispensar = () =>
    gravar(async () => {
      // The reload comes only after the server has answered; if the call fails, `aoMudar` is not
      // reached and the success text is not returned.
      await mudarAgente({ acao: 'dispensar', extracaoId: leitura.id })
      aoMudar()
      return 'Leitura dispensada.'
    }, 'dispensar a leitura')
  return (
    <li className="py-2.5">
      <div className="flex flex-wrap items-center justify-between gap-2">
        <a href={leitura.url} target="_blank" rel="noreferrer" className="break-all text-marca-700 underline">
          {leitura.url}
        </a>
        <span className="text-xs text-slate-600">lida em {dataHoraBr(leitura.lidaEm)}</span>
      </div>
      <ul className="my-1 flex flex-col gap-1">
        {leitura.propostas.map((proposta, indice) => (
          <li key={`${proposta.chave} ${proposta.trecho}`} className="flex flex-wrap items-center gap-x-3 gap-y-1">
            <span className="min-w-0 flex-1 basis-60">
              {rotuloDaChave(proposta.chave, base.definicoes)}: <b>{proposta.valorTexto}</b>
              <span className="text-xs text-slate-600"> · confiança {rotulosDaConfianca[proposta.confianca]}</span>
            </span>
            {proposta.publicacaoId ? (
              <span className="text-xs text-slate-600">publicada</span>
            ) : (
              <Botao
                variante="escritorio"
                disabled={!!impedimento}
                title={impedimento}
                onClick={() => conferir(proposta, indice)}
              >
                Conferir e publicar
              </Botao>
            )}
          </li>
        ))}
      </ul>
      <Botao variante="escritorio" disabled={gravando} onClick={dispensar}>
        Dispensar
      </Botao>
    </li>
  )
}

export function BaseFiscal() {
  const { lida, carregar } = useBaseFiscal()
  const [janela, setJanela] = useState<JanelaAberta | null>(null)
  // Hooks have to stay above this early return, or their number would change between the first
  // render and the loaded one.
  if (!lida.carregada) return <Esqueleto linhas={6} altura="h-12" />
  const base = baseDaSecao(lida)
  // `void` drops the promise, so callers don't wait for the new data; a window may close before
  // the lists are refreshed.
  const aoMudar = () => void carregar()
  const aoFechar = () => setJanela(null)
  // Three nulls open a blank form; from a reading, the reading, proposal and position fill it in.
  // The form is built at the click, with that day's date, so a later reload doesn't rebuild the
  // starting values held here.
  const abrirPublicacao = (leitura: LeituraDaFonte | null, proposta: PropostaDaLeitura | null, indice: number | null) =>
    setJanela({ qual: 'publicar', proposta, inicial: formularioDaPublicacao(leitura, proposta, indice, hoje()) })
  // Sem a Base lida, a tabela de onde se copia seria a de outro ano.
  const impedimento = lida.erros.valores
  // Errors appear above the lists rather than in place of them. The "nothing published" message
  // also needs the publications to have loaded without error, since an empty list after a failure
  // proves nothing.
  return (
    <>
      <div className="flex flex-wrap items-center gap-2">
        <Botao disabled={!!impedimento} title={impedimento} onClick={() => abrirPublicacao(null, null, null)}>
          Publicar um valor
        </Botao>
        <Botao variante="secundario" onClick={aoMudar}>
          Atualizar
        </Botao>
      </div>
      {Object.values(lida.erros).map(erro => (
        <Aviso key={erro} gravidade="impede">
          {erro}
        </Aviso>
      ))}
      <Cartao>
        <CartaoTitulo>Publicações</CartaoTitulo>
        {lida.publicacoes.length === 0 && !lida.erros.publicacoes && (
          <MensagemVazia message="Nada publicado ainda: as contas usam as tabelas que vieram com o sistema." />
        )}
        <ul className="divide-y divide-slate-200 text-sm">
          {lida.publicacoes.map(publicacao => (
            <LinhaDaPublicacao
              key={publicacao.id}
              publicacao={publicacao}
              base={base}
              clientes={lida.clientes}
              impedimento={impedimento}
              abrir={qual => setJanela({ qual, publicacao })}
            />
          ))}
        </ul>
      </Cartao>
      {lida.leituras.length > 0 && (
        <Cartao>
          <CartaoTitulo>Leituras a conferir</CartaoTitulo>
          <ul className="divide-y divide-slate-200 text-sm">
            {lida.leituras.map(leitura => (
              <LeituraAConferir
                key={leitura.id}
                leitura={leitura}
                base={base}
                impedimento={impedimento}
                conferir={(proposta, indice) => abrirPublicacao(leitura, proposta, indice)}
                aoMudar={aoMudar}
              />
            ))}
          </ul>
        </Cartao>
      )}
      {lida.agente && <PainelDoAgente agente={lida.agente} lida={lida} aoMudar={aoMudar} />}
      <MapaDeFontes lida={lida} aoMudar={aoMudar} />
      {janela?.qual === 'publicar' && (
        <JanelaDePublicacao
          inicial={janela.inicial}
          proposta={janela.proposta}
          base={base}
          lida={lida}
          aoPublicar={aoMudar}
          aoFechar={aoFechar}
        />
      )}
      {janela?.qual === 'estagio' && (
        <JanelaDoEstagio
          publicacao={janela.publicacao}
          rotulo={rotuloDaChave(janela.publicacao.chave, base.definicoes)}
          lida={lida}
          aoMudar={aoMudar}
          aoFechar={aoFechar}
        />
      )}
      {janela?.qual === 'desfazer' && (
        <JanelaDeDesfazer
          publicacao={janela.publicacao}
          rotulo={rotuloDaChave(janela.publicacao.chave, base.definicoes)}
          aoMudar={aoMudar}
          aoFechar={aoFechar}
        />
      )}
    </>
  )
}
