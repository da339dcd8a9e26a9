/*
 * Shows one payslip in the portal: the amount to receive first, then earnings, deductions, what
 * changed since the previous month and, last, the acknowledgement. The payslip is loaded by id,
 * and that same load state goes to the hook that records the answer, which gives back the busy
 * flag and the error shown by the button. The list of published items serves the comparison, which
 * looks there for the earlier payslip's id before loading it. A failed load, a running one and an
 * empty result each end the render early, so the main markup can count on having the data.
 */
import { mesAnterior } from '@/data/calendario/dias'
import { paraISO } from '@/data/calendario/fuso'
import { competenciaPorExtenso } from '@/data/calendario/textos'
import { comInicialMaiuscula } from '@/data/texto/basico'
import { Dito } from '@/data/ui/avisos/Dito'
import type { Contracheque } from '@/folha/contracheques/contracheque'
import { tituloDoDocumento } from '@/folha/contracheques/documento'
import { quandoSePagou } from '@/folha/contracheques/papel/formatos'
import { CabecalhoDaTela } from '../moldura/blocos/cabecalhos'
import { EsqueletoDoPortal, FalhaComNovaTentativa } from '../moldura/blocos/estados'
import {
  AvisoDoPortal,
  BotaoDoPortal,
  CartaoDoPortal,
  GrupoDeLinhas,
  SecaoDoPortal,
  SeloDoPortal,
  useDinheiro,
} from '../moldura/blocos/kit'
import { LinhaDaLista } from '../moldura/blocos/listas'
import { usePortal } from '../moldura/contexto'
import { instanteEmPalavras } from '../moldura/datasEmPalavras'
import type { ItemPublicado } from '../moldura/itemPublicado'
import { compararContracheques } from './compararContracheques'
import { DocumentoNaoAchado } from './DocumentoNaoAchado'
import { PortaoDaAdesao } from './PortaoDaAdesao'
import { TabelaDeVerbas } from './TabelaDeVerbas'
import { useCarregar } from './useCarregar'
import { useRespostaAoPapel } from './useRespostaAoPapel'

function OQueMudou({ este, lista }: { este: Contracheque; lista: readonly ItemPublicado[] }) {
  const { fonte } = usePortal()
  const v = useDinheiro()
  // The match is on the exact month before: a payslip of 2026-03 looks for one of 2026-02. If that
  // month has none, an older payslip does not take its place.
  const deAntes = lista.find(
    ({ tipo, competencia }) => tipo === 'contracheque' && competencia === mesAnterior(este.competencia),
  )
  // Hooks must run in the same order on each render, so this one is called even with nothing to
  // compare; the loader then resolves to null without asking the source.
  const anterior = useCarregar(async () => (deAntes ? fonte.contracheque(deAntes.id) : null), deAntes?.id ?? '')
  // Until the earlier payslip arrives there is no second document, the comparison gives null and
  // the section stays out, while the rest of the screen is already up. The 4 caps the changes
  // listed; the remainder becomes the closing count.
  const comparacao = compararContracheques(este.documento, anterior.dado?.documento, 4, v)
  if (!comparacao) return null
  const { diferencaDoLiquido, mudancas, maisMudancas } = comparacao
  return (
    <SecaoDoPortal titulo="O que mudou do mês anterior">
      <p>
        {diferencaDoLiquido === 0
          ? 'Você recebe o mesmo valor.'
          : `Você recebe ${v(Math.abs(diferencaDoLiquido))} a ${diferencaDoLiquido > 0 ? 'mais' : 'menos'}.`}
      </p>
      {mudancas.length > 0 && (
        <GrupoDeLinhas>
          {mudancas.map(({ titulo, lado, frase, porque }) => (
            <LinhaDaLista
              key={`${lado}${titulo}`}
              titulo={titulo}
              apoio={[comInicialMaiuscula(frase), porque].filter(Boolean).join('. ')}
            />
          ))}
        </GrupoDeLinhas>
      )}
      {maisMudancas > 0 && <p className="text-sm text-slate-600">E outras {maisMudancas}, menores.</p>}
    </SecaoDoPortal>
  )
}

/**
 * The hooks all come before the early returns; moving one below them would change the number of
 * hooks between renders, which React does not allow.
 */
export function VisorDoContracheque({ id, lista }: { id: string; lista: readonly ItemPublicado[] }) {
  const { fonte, hoje, online } = usePortal()
  const v = useDinheiro()
  const lido = useCarregar(() => fonte.contracheque(id), id)
  const { dado, pronto, erro, recarregar } = lido
  // On the first render there is no payslip yet, so the company id is undefined and the second
  // argument is ''. It changes to the real id once the payslip arrives. The async wrapper turns
  // even a synchronous throw into a rejected promise.
  const marca = useCarregar(async () => fonte.marca(dado?.empresaId), dado?.empresaId ?? '')
  const resposta = useRespostaAoPapel('contracheques', lido)
  if (erro) return <FalhaComNovaTentativa titulo="Não deu para abrir o documento" texto={erro} tentar={recarregar} />
  // No data has two meanings, and pronto tells them apart: finished with nothing found, or still
  // loading.
  if (!dado) return pronto ? <DocumentoNaoAchado /> : <EsqueletoDoPortal linhas={6} />

  const { documento, competencia, ciencia } = dado
  // The totals and the net amount come from the document and are not summed here. The tables below
  // filter by truthiness, so a line with a zero or null amount on a side is left out of that
  // side's table, and a line with both amounts appears in both.
  const { verbas, totalProventos, totalDescontos, liquido, pagamento, partesDoPagamento } = documento
  return (
    <>
      <CabecalhoDaTela
        titulo={tituloDoDocumento(documento)}
        apoio={comInicialMaiuscula(competenciaPorExtenso(competencia))}
        voltarPara="documentos"
        aoLadoDaLista
      />
      <CartaoDoPortal className="flex flex-col gap-1 p-4">
        <div className="flex items-center gap-3">
          {marca.dado?.logoDataUrl && <img src={marca.dado.logoDataUrl} alt="" className="max-h-10 max-w-32" />}
          <span className="text-sm text-slate-600">{documento.empresa.nome}</span>
        </div>
        <p className="mt-2 text-slate-600">Você recebe</p>
        <p className="text-3xl font-semibold text-slate-900 tabular-nums">{v(liquido)}</p>
        {pagamento?.data && (
          <p className="text-sm text-slate-600">
            {partesDoPagamento ? 'Pagamento: ' : 'Pagamento em '}
            {quandoSePagou(documento, v)}
          </p>
        )}
      </CartaoDoPortal>
      <TabelaDeVerbas
        titulo="O que você ganhou"
        de="provento"
        verbas={verbas.filter(({ provento }) => provento)}
        total={totalProventos}
        rotuloDoTotal="Total dos ganhos"
        v={v}
      />
      <TabelaDeVerbas
        titulo="O que foi descontado"
        de="desconto"
        verbas={verbas.filter(({ desconto }) => desconto)}
        total={totalDescontos}
        rotuloDoTotal="Total dos descontos"
        v={v}
      />
      <OQueMudou este={dado} lista={lista} />
      {ciencia ? (
        <Dito>
          <SeloDoPortal tom="certo">Você confirmou. {instanteEmPalavras(paraISO(ciencia.em), hoje)}</SeloDoPortal>
        </Dito>
      ) : (
        <PortaoDaAdesao>
          {resposta.erro && (
            <AvisoDoPortal tom="grave" papel="alert">
              {resposta.erro}
            </AvisoDoPortal>
          )}
          <BotaoDoPortal
            ocupado={resposta.gravando}
            desligado={!online}
            aoClicar={() => resposta.responder(() => fonte.darCiencia(dado))}
          >
            Recebi e conferi
          </BotaoDoPortal>
          <p className="text-sm text-slate-600">Alguma coisa não bate? Pergunte antes, em “Pedir”.</p>
        </PortaoDaAdesao>
      )}
    </>
  )
}
