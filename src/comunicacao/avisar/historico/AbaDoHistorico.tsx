/*
 * Shows the history of what was sent, with the filters above and the list below. The period and
 * the reachable areas go to useHistoricoDeEnvios, which supplies the rows; area, situation,
 * channel and search then narrow those rows here. The filter values live in useFiltrosDaTela, and
 * each control sets only the field it changes.
 */
import { recebeTudo } from '@/data/leituras/recebeTudo'
import { type AreaDeComunicacao, areasDeComunicacao } from '@/data/salas/aviso'
import { normalizarTexto } from '@/data/texto/basico'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { Selecao } from '@/data/ui/formulario/Selecao'
import { CaixaDeBusca } from '@/data/ui/listas/CaixaDeBusca'
import { type Coluna, DataTable } from '@/data/ui/listas/DataTable'
import { CampoDeFiltro, FiltrosDaLista } from '@/data/ui/listas/filtros'
import { useFiltrosDaTela } from '@/data/ui/listas/useFiltrosDaTela'
import { Esqueleto } from '@/data/ui/pagina/Esqueleto'
import { Painel } from '@/data/ui/pagina/Pagina'
import { LinhaDoHistorico } from './LinhaDoHistorico'
import { type LinhaDoEnvio, SITUACOES } from './linhasDoHistorico'
import { useHistoricoDeEnvios } from './useHistoricoDeEnvios'

/**
 * The keys are numbers of days written as text, because the chosen key is turned into a number
 * when the rows are requested.
 */
const PERIODOS = { '7': 'Últimos 7 dias', '30': 'Últimos 30 dias', '90': 'Últimos 90 dias' } as const
/**
 * An empty text means no restriction. These are also the values that clearing returns to, except
 * for the period, which is kept: someone looking at 30 days stays at 30.
 */
const SEM_FILTROS = { dias: '7', area: '', situacao: '', canal: '', busca: '' }
const COLUNAS: Coluna<LinhaDoEnvio>[] = [
  { key: 'envio', header: 'Do mais novo ao mais antigo', render: linha => <LinhaDoHistorico linha={linha} /> },
]

/** O que saiu, por onde e o que falhou. */
export function AbaDoHistorico({ areas }: { areas: 'todas' | readonly AreaDeComunicacao[] }) {
  const [filtros, setFiltros] = useFiltrosDaTela(SEM_FILTROS)
  // A period that is not a number, or is zero, falls back to 7: Number('abc') is NaN and
  // Number('') is 0, both falsy.
  const { linhas, carregando, erro, cheio } = useHistoricoDeEnvios(Number(filtros.dias) || 7, areas)
  // The typed text and the row text go through the same normalisation, otherwise they would not be
  // comparable. A search made only of spaces is trimmed to nothing and filters nothing.
  const busca = normalizarTexto(filtros.busca).trim()
  // The three fields are joined with spaces before the search, so a phrase may run from the end of
  // one into the next. The reason for a failure is not searched.
  const vistas = linhas.filter(
    ({ area, situacao, canal, titulo, assunto, para }) =>
      (!filtros.area || area === filtros.area) &&
      (!filtros.situacao || situacao === filtros.situacao) &&
      (!filtros.canal || canal === filtros.canal) &&
      (!busca || normalizarTexto([titulo, assunto, para].join(' ')).includes(busca)),
  )
  // Gives the three selection filters the same wiring; the computed key sends the change to the
  // field named in campo.
  const filtro = (campo: 'area' | 'situacao' | 'canal') => ({
    valor: filtros[campo],
    aoMudar: (valor: string) => setFiltros({ [campo]: valor }),
    ordenar: false,
  })

  // The skeleton appears only while there are no rows, so a reload does not hide those already on
  // screen. The empty message tests its causes in order: filters that hide everything, then an
  // error, then a period without sends. It says that the system sent nothing only when the person
  // covers all areas and recebeTudo confirms it for the e-mails.
  return (
    <>
      <FiltrosDaLista
        busca={
          <CaixaDeBusca
            placeholder="Procurar por aviso, assunto ou pessoa"
            valor={filtros.busca}
            aoMudar={texto => setFiltros({ busca: texto })}
          />
        }
        filtros={[
          {
            rotulo: 'Situação',
            ...filtro('situacao'),
            todos: 'Todas',
            opcoes: SITUACOES,
          },
          {
            rotulo: 'Área',
            ...filtro('area'),
            todos: 'Todas',
            opcoes: areasDeComunicacao.filter(({ id }) => areas === 'todas' || areas.includes(id)),
          },
          ...(areas === 'todas'
            ? [{ rotulo: 'Canal', ...filtro('canal'), opcoes: { email: 'E-mail', whatsapp: 'WhatsApp' } }]
            : []),
        ]}
        mostrando={vistas.length}
        total={linhas.length}
        nomeDoItem={['envio', 'envios']}
        aoLimpar={() => setFiltros({ ...SEM_FILTROS, dias: filtros.dias })}
      >
        <CampoDeFiltro nome="Período">
          <Selecao value={filtros.dias} ordenar={false} opcoes={PERIODOS} aoEscolher={dias => setFiltros({ dias })} />
        </CampoDeFiltro>
      </FiltrosDaLista>
      {erro && <Aviso gravidade="impede">{erro}</Aviso>}
      {cheio && <Aviso gravidade="info">São muitos envios: os mais antigos deste período não estão na lista.</Aviso>}
      {carregando && !linhas.length ? (
        <Esqueleto linhas={8} altura="h-14" />
      ) : (
        <Painel>
          <DataTable
            noEndereco
            columns={COLUNAS}
            data={vistas}
            getRowId={({ id }) => id}
            emptyMessage={
              linhas.length
                ? 'Nenhum envio com estes filtros.'
                : erro
                  ? 'Sem a resposta, não se sabe o que saiu.'
                  : areas === 'todas' && recebeTudo('emails_enviados')
                    ? 'O sistema não mandou nada neste período.'
                    : 'Nada do que você alcança saiu neste período.'
            }
          />
        </Painel>
      )}
    </>
  )
}
