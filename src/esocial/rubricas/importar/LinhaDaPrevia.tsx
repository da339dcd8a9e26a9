/*
 * Shows one row of the import preview: its state, name, natureza, incidências, previous use and
 * warnings, with a form to correct it. The row keeps no data of its own beyond whether the form is
 * open. Corrections and accepted suggestions go up through corrigir, and the row is drawn again
 * from the new item and campos that come back.
 */
import { useState } from 'react'
import type { ItemDaComparacao } from '@/convencoes/rubricas/importar/compararImportacao'
import { TIPOS_DE_RUBRICA } from '@/convencoes/rubricas/rubricaDaEmpresa'
import { naturezaNaData } from '@/convencoes/rubricas/tabela/naturezaNaData'
import type { CamposDaRubrica } from '@/convencoes/rubricas/tabela/validarRubrica'
import { diaBr } from '@/data/calendario/textos'
import { Selo, type Tom } from '@/data/ui/avisos/Selo'
import { GradeDoFormulario } from '@/data/ui/formulario/secoes'
import { Botao } from '@/data/ui/pagina/Botao'
import { CaixaDaSugestao } from '../sugestao/CaixaDaSugestao'
import { type RubricaDeReferencia, sugerirNatureza } from '../sugestao/sugerirNatureza'
import { CamposDoS1010, textoDasIncidencias } from '../tela/CamposDoS1010'

/**
 * Label and tone for each state of the comparison. JanelaDeImportar also reads it for the totals,
 * so the order of the keys is the order shown there.
 */
export const ESTADOS_DA_PREVIA: Record<ItemDaComparacao['estado'], [string, Tom]> = {
  entra: ['Entra', 'ok'],
  pendente: ['Sem natureza', 'atencao'],
  atualiza: ['Atualiza', 'info'],
  igual: ['Já está igual', 'neutro'],
  conflito: ['Conflito', 'atencao'],
  recusada: ['Recusada', 'grave'],
  fora: ['Fica de fora', 'neutro'],
}

function usoAnterior({ usada, ultimaUtilizacao }: ItemDaComparacao['extra'] = {}): string | false {
  // Three cases: true gives the text below, false gives "nunca usada", and an unknown use gives
  // false, which the filter over detalhes removes.
  if (!usada) return usada === false && 'nunca usada no sistema anterior'
  return `usada no sistema anterior${ultimaUtilizacao ? ` (última vez ${diaBr(ultimaUtilizacao)})` : ''}`
}

interface Props {
  item: ItemDaComparacao
  /** Como estão no arquivo, com as correções. */
  campos: CamposDaRubrica
  daSugestao: boolean
  referencias: readonly RubricaDeReferencia[]
  /**
   * Warnings already shown once above the list; the row leaves them out so they are not repeated
   * on each line.
   */
  avisosDoArquivo: readonly string[]
  /**
   * pelaSugestao is true when the change comes from accepting the suggested natureza, which lets
   * the hook remember its source.
   */
  corrigir: (mudanca: CamposDaRubrica, pelaSugestao?: boolean) => void
}

export function LinhaDaPrevia({ item, campos, daSugestao, referencias, avisosDoArquivo, corrigir }: Props) {
  const [corrigindo, setCorrigindo] = useState(false)
  const { estado, codigo, nome, motivo, avisos, extra, origem, iniValid } = item
  // Prefers the fields worked out by the comparison and falls back to those of the file. The form
  // below edits campos instead, so what gets corrected is the file's row.
  const dados = item.dados ?? campos
  const [rotulo, tom] = ESTADOS_DA_PREVIA[estado]
  // Rows left out or already equal offer no correction. The button still stays while the form is
  // open, because a correction may turn the row into "igual" and the user must be able to close
  // it.
  const corrigivel = estado !== 'fora' && estado !== 'igual'
  // The name is looked up at the row's own iniValid, since a natureza depends on the date; one
  // without a name then reads "natureza inexistente".
  const natureza = dados.natRubr
    ? `${dados.natRubr} — ${naturezaNaData(dados.natRubr, iniValid).nome ?? 'natureza inexistente'}`
    : 'sem natureza'
  const detalhes = [
    natureza + (daSugestao ? ' (sugestão aceita)' : ''),
    TIPOS_DE_RUBRICA[dados.tpRubr ?? ''] ?? 'tipo a escolher',
    textoDasIncidencias(dados),
    usoAnterior(extra),
    origem,
  ]
  // The suggestion box appears while the row lacks a natureza and disappears once one is accepted
  // or typed. At most three of the row's own warnings are shown.
  return (
    <div className="flex flex-col gap-1 border-t border-slate-100 py-3 text-xs text-slate-600">
      <div className="flex flex-wrap items-center gap-2">
        <Selo tom={tom}>{rotulo}</Selo>
        <p className="min-w-32 flex-1 text-sm font-medium text-slate-900">
          {codigo || '—'} · {nome || 'sem nome'}
        </p>
        {(corrigivel || corrigindo) && (
          <Botao variante="secundario" onClick={() => setCorrigindo(!corrigindo)}>
            {corrigindo ? 'Fechar' : 'Corrigir'}
          </Botao>
        )}
      </div>
      <p>{detalhes.filter(Boolean).join(' · ')}</p>
      {motivo && <p className={estado === 'recusada' ? 'text-red-700' : 'text-amber-800'}>{motivo}</p>}
      {corrigivel && !dados.natRubr && (
        <CaixaDaSugestao
          compacta
          sugestao={sugerirNatureza(dados, { mes: iniValid, preparadas: referencias })}
          aoAceitar={({ natRubr }) => corrigir({ natRubr }, true)}
        />
      )}
      {avisos
        .filter(aviso => !avisosDoArquivo.includes(aviso))
        .slice(0, 3)
        .map(aviso => (
          <p key={aviso}>• {aviso}</p>
        ))}
      {corrigindo && (
        <GradeDoFormulario>
          <CamposDoS1010 dados={campos} mudar={corrigir} />
        </GradeDoFormulario>
      )}
    </div>
  )
}
