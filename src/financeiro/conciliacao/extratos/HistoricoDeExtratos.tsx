/*
 * Lists the stored statements, twenty at a time, with their files, notes, progress and actions.
 * HistoricoDeExtratos controls how many are visible and asks for older ones when the list at hand
 * runs short; each ExtratoGuardado then handles its own PDF, note and exclusion through
 * useAcoesDoGuardado. The progress cell comes from celulaDe, passed down together with mexe, which
 * decides whether the actions menu may appear.
 */
import { useRef, useState } from 'react'
import { SeletorDeArquivo } from '@/data/arquivos/SeletorDeArquivo'
import { VisualizadorDeAnexo } from '@/data/arquivos/VisualizadorDeAnexo'
import { dataHoraBrAs, diaBr } from '@/data/calendario/textos'
import { pluralizar } from '@/data/texto/basico'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { Selo } from '@/data/ui/avisos/Selo'
import { MenuDeAcoes } from '@/data/ui/janelas/MenuDeAcoes'
import { Botao } from '@/data/ui/pagina/Botao'
import { Painel } from '@/data/ui/pagina/Pagina'
import { MensagemVazia } from '@/data/ui/pagina/Vazio'
import type { ExtratoImportado } from '../tipos'
import { AndamentoDoExtrato } from './AndamentoDoExtrato'
import { deAte } from './contaDoExtrato'
import { useAcoesDoGuardado } from './useAcoesDoGuardado'
import type { ExtratosGuardados } from './useExtratosGuardados'

const POR_VEZ = 20
const LINK = 'font-medium break-all text-marca-700 hover:underline'

interface Props extends ExtratosGuardados {
  mexe: boolean
}

/**
 * An excluded statement keeps its row and file links but trades the progress cell for who excluded
 * it, when and why, and loses the menu even if mexe is true. A refusal from the actions hook shows
 * across the full width below.
 */
function ExtratoGuardado({ guardado, mexe, celulaDe }: Props & { guardado: ExtratoImportado }) {
  const { nomeArquivo, observacao, pdfUrl, excluido } = guardado
  // Called once for each row, so enviando and recusa are read for this statement.
  const acoes = useAcoesDoGuardado(guardado)
  const seletor = useRef<HTMLInputElement>(null)
  const [vendoOPdf, setVendoOPdf] = useState(false)
  return (
    <li className="grid items-start gap-x-6 gap-y-3 px-4 py-3 md:grid-cols-[minmax(0,1fr)_minmax(0,1fr)_5.5rem]">
      <div className="flex min-w-0 flex-col gap-0.5 text-xs text-slate-600">
        <p className="text-sm font-medium text-slate-900">
          {guardado.contaApelido} · {deAte(guardado)}
        </p>
        <p>
          <a href={guardado.arquivoUrl} download={nomeArquivo} className={LINK}>
            {nomeArquivo}
          </a>{' '}
          · {pluralizar(guardado.transacoes, 'lançamento', 'lançamentos')} · {dataHoraBrAs(guardado.importadoEm)}, por{' '}
          {guardado.importadoPor}
        </p>
        {pdfUrl && (
          <button type="button" onClick={() => setVendoOPdf(true)} className={`${LINK} self-start text-left`}>
            PDF do banco: {guardado.pdfNome}
          </button>
        )}
        {acoes.enviando && <p role="status">enviando o PDF…</p>}
        {observacao && <p className="break-words text-slate-800 italic">{observacao}</p>}
      </div>
      {excluido ? (
        <p className="text-xs break-words text-slate-600">
          <Selo tom="grave">Excluído</Selo> em {diaBr(excluido.em)} por {excluido.porNome}: {excluido.motivo}
        </p>
      ) : (
        <AndamentoDoExtrato {...celulaDe(guardado)} />
      )}
      {mexe && !excluido && (
        <div className="justify-self-end">
          <MenuDeAcoes
            variante="escritorio"
            rotulo="Ações"
            rotuloAcessivel={`Ações de ${nomeArquivo}`}
            itens={[
              {
                id: 'pdf',
                rotulo: pdfUrl ? 'Trocar o PDF do banco' : 'Anexar o PDF do banco',
                // The picker is rendered beside the menu rather than inside one of its items, so
                // the ref doesn't depend on the menu being open.
                aoClicar: () => seletor.current?.click(),
              },
              {
                id: 'observacao',
                rotulo: observacao ? 'Editar a observação' : 'Escrever uma observação',
                aoClicar: acoes.escreverObservacaoDoExtrato,
              },
              { id: 'excluir', rotulo: 'Excluir o extrato', perigo: true, aoClicar: acoes.excluirExtratoGuardado },
            ]}
          />
          <SeletorDeArquivo
            ref={seletor}
            accept="application/pdf"
            aria-label={`PDF de ${nomeArquivo}`}
            aoEscolher={([pdf]) => acoes.anexarPdfDoExtrato(pdf)}
          />
        </div>
      )}
      {acoes.recusa && (
        <Aviso gravidade="impede" papel="alert" className="col-span-full">
          {acoes.recusa}
        </Aviso>
      )}
      {vendoOPdf && <VisualizadorDeAnexo url={pdfUrl} titulo={guardado.pdfNome} aoFechar={() => setVendoOPdf(false)} />}
    </li>
  )
}

/**
 * lerOsAntigos being present means older statements can still be asked for. The empty message
 * waits until nothing is listed, nothing older can be read and incompleto is false, so a partial
 * reading isn't taken for an empty history.
 */
export function HistoricoDeExtratos({
  extratos,
  lerOsAntigos,
  incompleto,
  ...resto
}: Props & { extratos: readonly ExtratoImportado[]; lerOsAntigos?: () => void; incompleto: boolean }) {
  const [aVista, setAVista] = useState(POR_VEZ)
  // Grows the visible count by 20 and loads more when the list can't fill it. From 20 visible with
  // 35 in hand, 35 < 40 asks for older ones; with 45 in hand it just reveals the next 20. With
  // exactly 40 nothing is read until the next click, when 40 < 60.
  function mostrarMais() {
    if (extratos.length < aVista + POR_VEZ) lerOsAntigos?.()
    setAVista(aVista + POR_VEZ)
  }
  return (
    <>
      <Painel>
        {!extratos.length && !lerOsAntigos && !incompleto && (
          <MensagemVazia message='Nenhum extrato guardado. Baixe o OFX no internet banking e use "Importar extrato".' />
        )}
        <ul aria-label="Extratos guardados" className="divide-y divide-slate-200">
          {extratos.slice(0, aVista).map(guardado => (
            <ExtratoGuardado key={guardado.id} guardado={guardado} {...resto} />
          ))}
        </ul>
      </Painel>
      {(extratos.length > aVista || lerOsAntigos) && (
        <Botao variante="secundario" className="self-center" onClick={mostrarMais}>
          Mostrar os mais antigos
        </Botao>
      )}
    </>
  )
}
