/*
 * Puts the payslip tabs together and keeps mode, tab and period in the address, so that a link or
 * a reload restores the same view. The query string chooses between the full set of tabs and the
 * imported-only one, and is also turned into a valid period. Registers and settings must both be
 * loaded before any tab is drawn. Tabs ask for changes through irPara, which rewrites the address
 * and so renders the page again.
 */
import { useState } from 'react'
import { useSearchParams } from 'react-router'
import { anoDoDecimoEmCurso } from '@/afastamentos/decimo/prazosDoDecimo'
import { ehMes, mesAnterior } from '@/data/calendario/dias'
import { useHoje } from '@/data/calendario/useHoje'
import { useCollection } from '@/data/leituras/ganchos'
import { ErroComTentar } from '@/data/ui/formulario/ErroComTentar'
import { Segmentos } from '@/data/ui/listas/Segmentos'
import { Esqueleto } from '@/data/ui/pagina/Esqueleto'
import { Pagina, TituloDaPagina } from '@/data/ui/pagina/Pagina'
import { useAuth } from '@/sessao/contexto'
import { mensagemDeErro } from '@/sessao/erros/frases'
import { fechaAFolha } from '../../direitos'
import { type CabecalhoDaFolha, FOLHA_COM_LINHAS } from '../../folhaFechada'
import { PROGRAMA_DE_FORA } from '../../programaDeFora'
import { AbaDeImportar } from '../importacao/tela/AbaDeImportar'
import { useConfigDeContracheques } from '../papel/useConfigDeContracheques'
import { AbaDoMes, EscolhaDoPeriodo } from './AbaDoMes'
import { AbaDosModelos } from './AbaDosModelos'
import { AbaDosTipos } from './AbaDosTipos'
import type { Periodo } from './entrega'
import { LISTA_DE_TIPOS } from './tiposDaCentral'
import { useCadastros } from './useCadastros'

const DE_SEMPRE = [
  { valor: 'importar', rotulo: 'Importar' },
  { valor: 'modelos', rotulo: 'Modelos' },
]

const COMPLETO = {
  titulo: 'Contracheques',
  introducao: `Gere, imprima e publique os contracheques do mês fechado, no desenho de cada empresa, e acompanhe quem já abriu e deu ciência. Os números são sempre os do fechamento da folha (ou do arquivo, para quem calcula no ${PROGRAMA_DE_FORA}): o que foi pago.`,
  abas: [{ valor: 'mes', rotulo: 'Do mês' }, ...DE_SEMPRE, { valor: 'tipos', rotulo: 'Padrões' }],
  primeira: 'mes',
}

/**
 * Has no "tipos" tab, so an address asking for it in this mode lands on the import tab.
 */
const SO_IMPORTADOS = {
  titulo: `Contracheques do ${PROGRAMA_DE_FORA}`,
  introducao: `Importe o arquivo do ${PROGRAMA_DE_FORA}, confira e publique no app e no Portal do Colaborador. Os números são sempre os do arquivo, sem recalcular.`,
  abas: [{ valor: 'mes', rotulo: 'Contracheques importados' }, ...DE_SEMPRE],
  primeira: 'importar',
}

/** Sem mês no endereço, abre-se o último que foi fechado. */
function usePeriodo(parametros: URLSearchParams): Periodo | null {
  const hoje = useHoje()
  const fechadas = useCollection<CabecalhoDaFolha>(FOLHA_COM_LINHAS.colecao)
  const mes = parametros.get('mes')
  const ano = parametros.get('ano') ?? ''
  // Waits for the closed payrolls; otherwise the page would open on a provisional month and jump
  // once they arrived.
  if (fechadas.carregando) return null
  // Months written as year and month sort correctly as text: "2025-12" comes before "2026-01", so
  // the last one is the latest. The map makes a new array, which keeps the sort from reordering
  // the data that was read.
  const ultimo = fechadas.data
    .map(({ competencia }) => competencia)
    .sort()
    .at(-1)
  // Bad values in the address are replaced, not refused. An unknown type becomes "mensal" and a
  // year without exactly four digits gives way to the current one for the 13th salary. With no
  // closed payroll and today at 2026-10-05, the month is the one before 2026-10.
  return {
    tipo: LISTA_DE_TIPOS.find(tipo => tipo === parametros.get('entregar')) ?? 'mensal',
    mes: ehMes(mes) ? mes : (ultimo ?? mesAnterior(hoje.slice(0, 7))),
    ano: /^\d{4}$/.test(ano) ? Number(ano) : anoDoDecimoEmCurso(hoje),
  }
}

export function CentralDeContrachequesPage() {
  const { ator } = useAuth()
  const [parametros, setParametros] = useSearchParams()
  const soImportados = parametros.get('modo') === 'importados'
  const { titulo, introducao, abas, primeira } = soImportados ? SO_IMPORTADOS : COMPLETO
  // Looked up in the tabs of the current mode, so an unknown or absent tab becomes that mode's
  // first one.
  const aba = abas.find(({ valor }) => valor === parametros.get('aba'))?.valor ?? primeira
  const [jaAbriuImportar, setJaAbriuImportar] = useState(false)
  // State is set during render, and the second condition stops it from looping. From the first
  // visit on, the import tab stays mounted and is only hidden, so work in progress there survives
  // a change of tab.
  if (aba === 'importar' && !jaAbriuImportar) setJaAbriuImportar(true)

  const periodo = usePeriodo(parametros)
  const ajustes = useConfigDeContracheques()
  const { cadastros, erro: dosCadastros } = useCadastros()
  const erro = dosCadastros ?? ajustes.erro
  // Stays falsy until registers and settings are ready and free of errors, which lets one test
  // guard the tabs. Permission to change things is decided once here and handed down.
  const props = cadastros &&
    !erro &&
    !ajustes.carregando && { cadastros, ajustes, podeMexer: !!ator && fechaAFolha(ator) }
  // Merges instead of replacing: from modo=importados and aba=mes, choosing a month adds mes and
  // keeps the other two. The history entry is replaced, so the back button leaves the page rather
  // than undoing each choice.
  const irPara = (novos: Record<string, string>) =>
    setParametros(atuais => ({ ...Object.fromEntries(atuais), ...novos }), { replace: true })

  // AbaDoMes is keyed by type, so switching type starts it afresh, while a change of month alone
  // keeps it mounted.
  return (
    <Pagina>
      <TituloDaPagina titulo={titulo} subtitulo={introducao} />
      <div className="flex flex-wrap items-center justify-between gap-x-6 gap-y-3">
        <Segmentos rotulo="Seções" valor={aba} opcoes={abas} aoMudar={outra => irPara({ aba: outra })} />
        {props && periodo && aba === 'mes' && (
          <EscolhaDoPeriodo periodo={periodo} soImportados={soImportados} irPara={irPara} />
        )}
      </div>
      {erro && <ErroComTentar mensagem={mensagemDeErro(erro, 'ler os cadastros')} />}
      {!props && !erro && <Esqueleto linhas={8} altura="h-10" />}
      {props && periodo && aba === 'mes' && (
        <AbaDoMes key={periodo.tipo} {...props} periodo={periodo} soImportados={soImportados} irPara={irPara} />
      )}
      {props && aba === 'modelos' && <AbaDosModelos {...props} />}
      {props && aba === 'tipos' && <AbaDosTipos {...props} />}
      {props && jaAbriuImportar && (
        <div hidden={aba !== 'importar'} className="space-y-4">
          <AbaDeImportar {...props} irPara={irPara} />
        </div>
      )}
    </Pagina>
  )
}
