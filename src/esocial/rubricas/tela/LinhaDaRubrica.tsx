/*
 * Shows one rubrica of the list with its natureza, incidences, state at the government and
 * available actions. Everything displayed comes ready in `item`; opening and changing the
 * situation are handed back to the list. The one thing saved from here is the natureza of an
 * accepted suggestion, through the same salvarRubrica the editor uses.
 */
import { useState } from 'react'
import { mensagemDoErroDoEsocial } from '@/cadastro/esocial/pedirAoEsocial'
import { nomeDaVerba, TIPOS_DE_RUBRICA } from '@/convencoes/rubricas/rubricaDaEmpresa'
import { naturezaNaData } from '@/convencoes/rubricas/tabela/naturezaNaData'
import { diaNoFuso } from '@/data/calendario/fuso'
import { diaBr } from '@/data/calendario/textos'
import { Selo, type Tom } from '@/data/ui/avisos/Selo'
import { useToast } from '@/data/ui/avisos/toasts'
import { CaixaDaLinha } from '@/data/ui/listas/CaixaDaLinha'
import { Botao } from '@/data/ui/pagina/Botao'
import { LinkDeRota } from '@/data/ui/pagina/LinkDeRota'
import { CaixaDaSugestao } from '../sugestao/CaixaDaSugestao'
import { textoDasIncidencias } from './CamposDoS1010'
import { salvarRubrica } from './EditorDaRubrica'
import type { ItemDaTabela } from './useTabelaDeRubricas'

/**
 * Label and tone of the seal for each state. Being a Record over the type of `governo`, it stops
 * compiling if a state is added without its label.
 */
const NO_GOVERNO: Record<ItemDaTabela['governo'], [string, Tom]> = {
  aceita: ['No governo', 'ok'],
  alterada: ['Alterada depois do envio', 'atencao'],
  rejeitada: ['Rejeitada', 'grave'],
  enviada: ['A caminho', 'info'],
  rascunho: ['S-1010 em rascunho', 'info'],
  nao_enviada: ['Não enviada', 'neutro'],
}

interface Props {
  item: ItemDaTabela
  podeEditar: boolean
  /**
   * Given only while the list is in selection mode; without it the row has no checkbox.
   */
  marca?: { checked: boolean; aoMudar: (marcado: boolean) => void }
  abrir: () => void
  mudarSituacao: () => void
}

export function LinhaDaRubrica({ item, podeEditar, marca, abrir, mudarSituacao }: Props) {
  const avisar = useToast()
  const [aceitando, setAceitando] = useState(false)
  const { codigo, linha, semNatureza, conferida, governo, sugestao, repete } = item
  const { dados, iniValid, desativada, empresaId, usoNoSistemaAnterior: uso } = linha
  // The natureza is judged at the month the rubrica starts, not today. If it isn't in force then,
  // the line turns red; if it has no name, the line says "natureza inexistente".
  const natureza = naturezaNaData(dados.natRubr, iniValid)
  // A missing or unknown type shows a dash instead of breaking the row.
  const tipo = TIPOS_DE_RUBRICA[dados.tpRubr ?? ''] ?? '—'
  const [noGoverno, tom] = NO_GOVERNO[governo]

  // Accepts the suggestion for this row alone, without a confirmation window. The other data and
  // the start month go along unchanged, because salvarRubrica sends the whole record and not just
  // the natureza. Success and failure both end in a toast, and `finally` frees the button in
  // either case.
  function aceitar({ natRubr }: { natRubr: string }) {
    setAceitando(true)
    salvarRubrica(empresaId, linha, { ...dados, natRubr }, iniValid)
      .then(
        frase => avisar(frase, 'success'),
        erro => avisar(mensagemDoErroDoEsocial(erro), 'error'),
      )
      .finally(() => setAceitando(false))
  }

  // The content-visibility class lets the browser skip drawing rows that are off screen, and the
  // 5.5rem is the height reserved for them until they are first drawn, which keeps the scroll bar
  // steady in long tables. Without a natureza, the government and checking seals give way to "Não
  // vai ao governo". The contracheque link needs an active rubrica with no verba, and the
  // suggestion box an active one with no natureza.
  return (
    <li className="flex flex-wrap items-center gap-x-3 gap-y-2 py-3 text-xs text-slate-600 [content-visibility:auto] [contain-intrinsic-size:auto_5.5rem]">
      {marca && <CaixaDaLinha rotulo={`Marcar ${codigo}`} {...marca} />}
      <div className="min-w-56 flex-1">
        <button type="button" className="text-left text-sm font-medium text-slate-900 hover:underline" onClick={abrir}>
          {codigo} · {dados.dscRubr}
          {uso?.usada === false && (
            <span
              className="ml-2 text-xs font-normal text-slate-600"
              title={`No sistema anterior${uso.arquivo ? ` (${uso.arquivo})` : ''} esta rubrica nunca foi usada numa folha.`}
            >
              Nunca usada
            </span>
          )}
        </button>
        {semNatureza ? (
          <p className="text-amber-800">Sem natureza — pendente · {tipo}</p>
        ) : (
          <p className={natureza.vigente ? undefined : 'text-red-700'}>
            {dados.natRubr} — {natureza.nome ?? 'natureza inexistente'} · {tipo}
          </p>
        )}
        <p>
          {textoDasIncidencias(dados)}
          {dados.verba && ` · ${nomeDaVerba(dados.verba)}`}
        </p>
        {repete && <p>Mesma natureza e mesmas incidências de: {repete.join(', ')}.</p>}
        {desativada && (
          <p>
            Desativada em {diaBr(diaNoFuso(desativada.em))}, por {desativada.por}. {desativada.motivo}
          </p>
        )}
      </div>
      {semNatureza ? (
        <Selo tom="neutro">Não vai ao governo</Selo>
      ) : (
        <>
          <Selo tom={tom}>{noGoverno}</Selo>
          <Selo tom={conferida ? 'ok' : 'atencao'}>{conferida ? 'Conferida' : 'A conferir'}</Selo>
        </>
      )}
      {podeEditar && (
        <Botao variante="secundario" onClick={mudarSituacao}>
          {desativada ? 'Reativar' : 'Desativar'}
        </Botao>
      )}
      {!dados.verba && !desativada && (
        <LinkDeRota to={`/app/rubricas-da-empresa?${new URLSearchParams({ empresa: empresaId, codigo })}`}>
          Usar no contracheque
        </LinkDeRota>
      )}
      {semNatureza && !desativada && (
        <div className="w-full">
          <CaixaDaSugestao sugestao={sugestao} aoAceitar={aceitar} podeAceitar={podeEditar} aceitando={aceitando} />
        </div>
      )}
    </li>
  )
}
