import { useMemo, useState } from 'react'
import { useSearchParams } from 'react-router'
import { mapaPorId } from '@/data/empresa/mapaPorId'
import { useCollection, useDoc } from '@/data/leituras/ganchos'
import { ErroComTentar } from '@/data/ui/formulario/ErroComTentar'
import { Gaveta } from '@/data/ui/janelas/Gaveta'
import { Segmentos } from '@/data/ui/listas/Segmentos'
import { Esqueleto } from '@/data/ui/pagina/Esqueleto'
import { LinkDeRota } from '@/data/ui/pagina/LinkDeRota'
import { Pagina, TituloDaPagina } from '@/data/ui/pagina/Pagina'
import { useEmpresa } from '@/sessao/empresa'
import { valorDaLista } from '../fatura/fatos'
import type { Fatura, NotaFiscalServico } from '../tipos'
import { ListaDeAlertasDasNotas } from './AvisosDasNotas'
import { FaturasSemNota } from './FaturasSemNota'
import type { NomesDasNotas } from './filtrosDasNotas'
import { ListaDeNotas } from './ListaDeNotas'
import { NotasDaFatura } from './SecaoDaNotaFiscal'
import { notaAutorizada } from './situacaoDaNota'
import { TabelaDeNotas } from './TabelaDeNotas'
import { useAlertasDasNotas } from './useAlertasDasNotas'
import { useListasDaNota } from './useListasDaNota'

function GavetaDaFatura({
  faturaId,
  nomes,
  aoFechar,
}: {
  faturaId: string
  nomes: NomesDasNotas
  aoFechar: () => void
}) {
  const { data: fatura, loading } = useDoc<Fatura>('faturas', faturaId)
  return (
    <Gaveta
      aberto
      aoFechar={aoFechar}
      titulo={`Notas da fatura ${fatura?.numero ?? ''}`}
      subtitulo={fatura && nomes.nomeDoCliente(fatura.clienteId)}
      rodape={<LinkDeRota to={`/app/faturamento-faturas?fatura=${faturaId}`}>Abrir a fatura</LinkDeRota>}
    >
      {loading && <Esqueleto />}
      {fatura ? <NotasDaFatura fatura={fatura} /> : !loading && <ErroComTentar mensagem="Fatura não encontrada." />}
    </Gaveta>
  )
}

export function NotasFiscaisPage() {
  const [[busca, setBusca], [aberta, setAberta], { pertenceEmpresa }] = [useSearchParams(), useState(''), useEmpresa()]
  const { data: todas, loading, error } = useCollection<NotaFiscalServico>('notas_fiscais')
  const [{ listas, carregando }, { alertas, faturas, desde, ...dosAlertas }] = [useListasDaNota(), useAlertasDasNotas()]
  const visao = valorDaLista(['sem-nota', 'divergencia'] as const, busca.get('visao')) ?? 'notas'
  const notas = useMemo(
    () =>
      todas.filter(({ empresaId }) => pertenceEmpresa(empresaId)).sort((a, b) => b.criadaEm.localeCompare(a.criadaEm)),
    [todas, pertenceEmpresa],
  )
  const nomes = useMemo((): NomesDasNotas => {
    const [empresas, clientes] = [mapaPorId(listas.empresas), mapaPorId(listas.clientes)]
    return { nomeDaEmpresa: id => empresas.get(id)?.nome, nomeDoCliente: id => clientes.get(id)?.nome }
  }, [listas.empresas, listas.clientes])
  const [semNota, diferentes] = useMemo(
    () =>
      ['sem-nota', 'divergencia'].map(qual => {
        const ids = new Set(alertas.find(({ id }) => id === qual)?.faturaIds)
        return faturas.filter(({ id }) => ids.has(id))
      }) as [Fatura[], Fatura[]],
    [alertas, faturas],
  )

  function conteudo() {
    if (error) return <ErroComTentar mensagem="Não consegui ler as notas fiscais." />
    if (loading || carregando || dosAlertas.carregando) return <Esqueleto linhas={8} altura="h-10" />
    if (visao === 'sem-nota')
      return <FaturasSemNota faturas={semNota} desde={desde} listas={listas} aoAbrir={setAberta} />
    if (visao === 'notas') return <ListaDeNotas notas={notas} nomes={nomes} aoAbrir={setAberta} />
    const ids = new Set(diferentes.map(({ id }) => id))
    const delas = notas.filter(nota => ids.has(nota.faturaId) && notaAutorizada(nota))
    return <TabelaDeNotas notas={delas} nomes={nomes} aoAbrir={setAberta} vazia="Toda nota confere com a sua fatura." />
  }

  return (
    <Pagina>
      <TituloDaPagina
        titulo="Notas fiscais"
        subtitulo="As NFS-e de cada fatura, do envio à prefeitura ao cancelamento."
      />
      <div>
        <Segmentos
          rotulo="O que ver"
          valor={visao}
          onChange={outra => setBusca(outra === 'notas' ? {} : { visao: outra })}
          opcoes={[
            { valor: 'notas', rotulo: 'Notas' },
            { valor: 'sem-nota', rotulo: `Faturas sem nota (${semNota.length})` },
            { valor: 'divergencia', rotulo: `Diferentes da fatura (${diferentes.length})` },
          ]}
        />
      </div>
      <ListaDeAlertasDasNotas alertas={alertas} />
      {conteudo()}
      {aberta && <GavetaDaFatura faturaId={aberta} nomes={nomes} aoFechar={() => setAberta('')} />}
    </Pagina>
  )
}
