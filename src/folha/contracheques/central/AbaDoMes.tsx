/*
 * Shows the payslips of one period, with the period picker that the page places beside its tabs.
 * The picker only calls irPara; the new period comes back through props and drives the list hook.
 * Warnings are drawn from the whole list, while the rows are first cut to the companies accepted
 * by pertenceEmpresa. Loading, error, empty and filled states are told apart by whether the list
 * exists and how many rows are left.
 */
import { useMemo } from 'react'
import { competenciaPorExtenso, quantidadeComNome } from '@/data/calendario/textos'
import { emLista } from '@/data/texto/basico'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { ErroComTentar } from '@/data/ui/formulario/ErroComTentar'
import { Selecao } from '@/data/ui/formulario/Selecao'
import { CampoMes } from '@/data/ui/mes/CampoMes'
import { Esqueleto } from '@/data/ui/pagina/Esqueleto'
import { LinkDeRota } from '@/data/ui/pagina/LinkDeRota'
import { Vazio } from '@/data/ui/pagina/Vazio'
import { useEmpresa } from '@/sessao/empresa'
import { mensagemDeErro } from '@/sessao/erros/frases'
import type { Periodo } from './entrega'
import { ListaDeContracheques } from './ListaDeContracheques'
import { LISTA_DE_TIPOS, TIPOS_DA_CENTRAL } from './tiposDaCentral'
import type { Cadastros, PropsDaAba } from './useCadastros'
import { type ListaDoMes, useListaDoMes } from './useListaDoMes'

interface Props extends PropsDaAba {
  periodo: Periodo
  soImportados: boolean
  irPara: (parametros: Record<string, string>) => void
}

type PropsDaEscolha = Pick<Props, 'periodo' | 'soImportados' | 'irPara'>

/**
 * Types with parcela are chosen by year, the others by month. The years run around the current
 * choice: with 2026 selected the options are 2027, 2026, 2025, 2024 and 2023, and picking 2023
 * moves the window so that older years come into reach. In imported-only mode the complementar
 * type is not offered.
 */
export function EscolhaDoPeriodo({ periodo: { tipo, mes, ano }, soImportados, irPara }: PropsDaEscolha) {
  return (
    <div className="flex flex-wrap items-center gap-2" data-sem-aviso>
      <div className="w-56">
        <Selecao
          aria-label="O que entregar"
          value={tipo}
          ordenar={false}
          aoEscolher={entregar => irPara({ entregar })}
          opcoes={LISTA_DE_TIPOS.filter(id => !soImportados || id !== 'complementar').map(id => ({
            id,
            nome: TIPOS_DA_CENTRAL[id].rotulo,
          }))}
        />
      </div>
      {TIPOS_DA_CENTRAL[tipo].parcela ? (
        <div className="w-28">
          <Selecao
            aria-label="Ano"
            value={String(ano)}
            ordenar={false}
            aoEscolher={ano => irPara({ ano })}
            opcoes={[1, 0, -1, -2, -3].map(passo => String(ano + passo))}
          />
        </div>
      ) : (
        <CampoMes setas valor={mes} aoMudar={outro => irPara({ mes: outro })} />
      )}
    </div>
  )
}

/**
 * These notices explain why someone may be absent from the rows, or still published without a row.
 * They do not follow the company filter applied in AbaDoMes. For semOrigem at most five names are
 * written out: seven entries show five names and an ellipsis, while exactly five end in a full
 * stop.
 */
function Ressalvas({ lista, empresas }: { lista: ListaDoMes } & Pick<Cadastros, 'empresas'>) {
  const { reabertos, pessoasReabertas, sobrepostos, semOrigem } = lista
  // A null id matches no company and reads as "todas as empresas".
  const nomeDe = (id: string | null) => empresas.find(empresa => empresa.id === id)?.nome ?? 'todas as empresas'
  return (
    <>
      {reabertos.length > 0 && (
        <Aviso>
          Fechamento reaberto: {reabertos.map(({ empresaId }) => nomeDe(empresaId)).join(', ')}. Os contracheques voltam
          à lista quando ele for fechado de novo.
        </Aviso>
      )}
      {pessoasReabertas.length > 0 && (
        <Aviso>
          Mês reaberto, por corrigir: {emLista(pessoasReabertas)}. O contracheque volta à lista quando se fechar de
          novo.
        </Aviso>
      )}
      {sobrepostos > 0 && (
        <Aviso gravidade="info">
          {quantidadeComNome(sobrepostos, 'importado ficou', 'importados ficaram')} de fora: vale o do fechamento do
          sistema.
        </Aviso>
      )}
      {semOrigem.length > 0 && (
        <Aviso>
          {quantidadeComNome(semOrigem.length, 'contracheque continua publicado', 'contracheques continuam publicados')}{' '}
          sem estar nesta lista (fechamento reaberto, folha cancelada ou importação retirada):{' '}
          {semOrigem
            .slice(0, 5)
            .map(({ documento }) => documento.pessoa.nome)
            .join(', ')}
          {semOrigem.length > 5 ? '…' : '.'}
        </Aviso>
      )}
    </>
  )
}

export function AbaDoMes(props: Props) {
  const { periodo, cadastros, soImportados } = props
  const { lista, erro } = useListaDoMes(periodo, cadastros, soImportados)
  const { pertenceEmpresa } = useEmpresa()
  // Stays undefined until the list arrives. That is what separates loading from a period with no
  // rows, since the empty message below tests for a length of exactly 0.
  const linhas = useMemo(() => lista?.linhas.filter(l => pertenceEmpresa(l.empresaId)), [lista, pertenceEmpresa])
  const { parcela, origem, situacao, tela } = TIPOS_DA_CENTRAL[periodo.tipo]
  // Besides completing the texts, this value is the key of ListaDeContracheques, so a change of
  // month or year remounts the list and drops whatever local state it held for the former period.
  const quando = parcela ? String(periodo.ano) : competenciaPorExtenso(periodo.mes)
  // In the empty hint, a leading capital D of origem is lowered because the sentence continues
  // after a colon. The link to the closing screen appears only for types whose situacao is
  // "central", and not in imported-only mode.
  return (
    <>
      {erro && <ErroComTentar mensagem={mensagemDeErro(erro, 'ler os contracheques')} />}
      {!lista && !erro && <Esqueleto linhas={8} altura="h-10" />}
      {lista && <Ressalvas lista={lista} empresas={cadastros.empresas} />}
      {linhas?.length === 0 && (
        <Vazio
          titulo={`Nenhum contracheque de ${quando}`}
          dica={
            soImportados ? 'Importe o arquivo na aba "Importar".' : `De onde eles vêm: ${origem.replace(/^D/, 'd')}`
          }
          acao={!soImportados && situacao === 'central' && <LinkDeRota to={tela.rota}>Abrir {tela.rotulo}</LinkDeRota>}
        />
      )}
      {!!linhas?.length && <ListaDeContracheques key={quando} {...props} linhas={linhas} quando={quando} />}
    </>
  )
}
