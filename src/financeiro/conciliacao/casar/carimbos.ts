import { type Dia, type Mes, proximaCompetencia, somarDias } from '@/data/calendario/dias'
import type { CarimboDaConciliacao } from '@/data/lancamentos/conciliacao'
import { documentoDoMemo } from '../linhas/memo'
import { chaveDeProva, fitidSemProva, type Identificada, limparMemo } from './linha'
import type { TituloDoFeito, Titulos, TransacaoDoExtrato } from './tipos'
import { colecaoDoTitulo, descricaoDoTitulo, JANELA_DE_DIAS, tituloCancelado, todosOsTitulos } from './titulo'

type ContaId = string | null | undefined

interface Carimbado {
  conciliacao?: unknown
  conciliacoesAnteriores?: readonly unknown[]
  mesesConciliados?: readonly Mes[]
}

interface Carimbos {
  conciliacao: CarimboDaConciliacao | undefined
  conciliacoesAnteriores: CarimboDaConciliacao[]
}

const vale = (carimbo: unknown): carimbo is CarimboDaConciliacao => !!(carimbo as CarimboDaConciliacao | null)?.fitid

const daConta = (carimbo: CarimboDaConciliacao, contaId: ContaId) =>
  !contaId || !carimbo.contaId || carimbo.contaId === contaId

/** Do mais antigo ao atual. */
export const carimbosDoTitulo = (titulo: Carimbado, contaId?: ContaId): CarimboDaConciliacao[] =>
  [...(titulo.conciliacoesAnteriores ?? []), titulo.conciliacao].filter(vale).filter(um => daConta(um, contaId))

export const carimboDaLinha = (titulo: Carimbado, fitid: string, contaId?: ContaId): CarimboDaConciliacao | undefined =>
  carimbosDoTitulo(titulo, contaId).findLast(carimbo => carimbo.fitid === fitid)

/** Há banco que dá a um pagamento o identificador de outro, de meses antes: só com o dia é a mesma linha. */
export function temCarimboDaLinha(titulo: Carimbado, linha: Identificada, contaId?: ContaId): boolean {
  const nomes = [linha.fitid, chaveDeProva(linha)]
  return carimbosDoTitulo(titulo, contaId).some(({ fitid, em }) => em === linha.data && nomes.includes(fitid))
}

/** Com o identificador de outra linha que também o pagou, o título guarda-a pela prova. */
export function novoCarimbo(titulo: Carimbado, linha: TransacaoDoExtrato, contaId: ContaId): CarimboDaConciliacao {
  const { fitid, data, memo } = linha
  return {
    fitid: carimboDaLinha(titulo, fitid, contaId) ? chaveDeProva(linha) : fitid,
    em: data,
    memo: limparMemo(memo).slice(0, 140),
    ...(contaId && { contaId }),
  }
}

const MAIS_CARIMBOS = 1_500
const BYTES_DO_PAGAMENTO = 150
const BYTES_DO_AVISO = 400_000
const MAIS_BYTES = 900_000

/** Do texto do banco fica o começo, e de quem é o dinheiro: é por aí que se vê que alguém já recebeu. */
function arquivado(carimbo: CarimboDaConciliacao): CarimboDaConciliacao {
  const inteiro = limparMemo(carimbo.memo)
  const comeco = inteiro.slice(0, 60)
  const documento = documentoDoMemo(inteiro)?.digitos
  const cortado = documento && documentoDoMemo(comeco)?.digitos !== documento
  return { ...carimbo, memo: cortado ? `${comeco} ${documento}` : comeco }
}

export function guardarLinhaNoTitulo(
  titulo: Carimbado,
  carimbo: CarimboDaConciliacao,
): Carimbos & { aviso: string | null; recusa: string | null } {
  const todos = carimbosDoTitulo(titulo)
  const anteriores = todos
    .filter(outro => outro.fitid !== carimbo.fitid || !daConta(outro, carimbo.contaId))
    .map(outro => (outro === titulo.conciliacao ? arquivado(outro) : outro))
  const n = anteriores.length
  const bytes = JSON.stringify(anteriores).length + n * BYTES_DO_PAGAMENTO
  if (n > MAIS_CARIMBOS || bytes > MAIS_BYTES) {
    const recusa = `Este título já guarda ${n} linhas do banco (~${Math.round(bytes / 1000)} KB) — passou do limite de um documento. Lance a próxima parte num título novo (ex.: a folha dividida por posto ou por empresa).`
    return { ...emDoisCampos(todos), aviso: null, recusa }
  }
  const aviso =
    bytes > BYTES_DO_AVISO
      ? `Este título já guarda ${n} linhas do banco e está chegando ao limite de um documento — na próxima folha, divida o lançamento (por posto ou por empresa).`
      : null
  return { ...emDoisCampos([...anteriores, { ...carimbo, memo: limparMemo(carimbo.memo) }]), aviso, recusa: null }
}

export const emDoisCampos = (carimbos: CarimboDaConciliacao[]): Carimbos => ({
  conciliacao: carimbos.at(-1),
  conciliacoesAnteriores: carimbos.slice(0, -1),
})

export function tirarLinhaDoTitulo(titulo: Carimbado, fitid: string, contaId?: ContaId): Carimbos {
  const daLinha = carimboDaLinha(titulo, fitid, contaId)
  return emDoisCampos(carimbosDoTitulo(titulo).filter(carimbo => carimbo !== daLinha))
}

/** O que gravar no título para ele levar o carimbo. É pelos meses que se acham os conciliados sem ler o passado todo. */
export function carimbar(titulo: Carimbado, carimbo: CarimboDaConciliacao, descricao: string) {
  const { conciliacao, conciliacoesAnteriores, aviso, recusa } = guardarLinhaNoTitulo(titulo, carimbo)
  const campos = {
    conciliacao,
    ...((conciliacoesAnteriores.length > 0 || titulo.conciliacoesAnteriores) && { conciliacoesAnteriores }),
    mesesConciliados: [...new Set([...(titulo.mesesConciliados ?? []), carimbo.em.slice(0, 7)])],
  }
  return { campos, aviso: aviso && `${descricao}: ${aviso}`, recusa: recusa && `${descricao}: ${recusa}` }
}

const MAIS_MESES = 120

/** Os meses de um período, com a janela de cada lado. */
export function mesesEmVolta(de: Dia, ate: Dia): Mes[] {
  const meses = [] as Mes[]
  const ultimo = somarDias(ate, JANELA_DE_DIAS).slice(0, 7)
  for (let mes = somarDias(de, -JANELA_DE_DIAS).slice(0, 7); mes <= ultimo; mes = proximaCompetencia(mes)) {
    meses.push(mes)
    if (mes === ultimo) break
  }
  return meses.slice(-MAIS_MESES)
}

export interface TituloCarimbado extends TituloDoFeito {
  parteCentavos: number | null
  /** O nome e o dia da linha: há banco que repete o identificador de um mês no outro. */
  fitid: string
  em: Dia
  memo: string
  /** O valor da linha, com o sinal dela; nulo quando nenhum carimbo o diz. */
  linhaCentavos: number | null
  cancelado: boolean
}

/** De cada linha, os títulos que a levam. */
export function carimbosDaConta(titulos: Titulos, contaId: ContaId): Map<string, TituloCarimbado[]> {
  const porLinha = new Map<string, TituloCarimbado[]>()
  const totais = new Map<string, number>()
  for (const titulo of todosOsTitulos(titulos)) {
    const { lado, registro } = titulo
    for (const { fitid, em, memo, rateio } of carimbosDoTitulo(registro, contaId)) {
      const sinal = lado === 'despesa' ? -1 : 1
      // O que a linha criou nasceu pago por ela, e o carimbo não repete o valor.
      const criado = registro.criadoPelaLinha === fitid && registro.valorPagoCentavos
      if (rateio?.totalCentavos) totais.set(`${fitid}@${em}`, sinal * rateio.totalCentavos)
      const novo = {
        colecao: colecaoDoTitulo(titulo),
        id: registro.id,
        descricao: descricaoDoTitulo(titulo),
        fitid,
        em,
        memo,
        parteCentavos: rateio?.parteCentavos ?? null,
        linhaCentavos: criado ? sinal * criado : null,
        cancelado: tituloCancelado(registro),
      }
      porLinha.set(fitid, [...(porLinha.get(fitid) ?? []), novo])
    }
  }
  // O que nasceu de uma sobra só tem uma parte da linha: o total está nos outros títulos dela.
  for (const um of [...porLinha.values()].flat())
    um.linhaCentavos = totais.get(`${um.fitid}@${um.em}`) ?? um.linhaCentavos
  return porLinha
}

/** Os títulos que levam este movimento. A linha renumerada pode tê-los carimbado com o identificador do banco. */
export const titulosDaLinha = (
  carimbos: ReadonlyMap<string, readonly TituloCarimbado[]>,
  linha: Pick<TransacaoDoExtrato, 'fitid' | 'data' | 'valorCentavos'>,
): TituloCarimbado[] =>
  [...new Set([linha.fitid, fitidSemProva(linha), chaveDeProva(linha)])]
    .flatMap(nome => carimbos.get(nome) ?? [])
    .filter(
      ({ fitid, em, linhaCentavos }) =>
        em === linha.data && (linhaCentavos === null ? fitid === linha.fitid : linhaCentavos === linha.valorCentavos),
    )
