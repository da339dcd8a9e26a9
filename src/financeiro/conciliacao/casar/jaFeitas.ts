import type { Dia } from '@/data/calendario/dias'
import { agruparPor } from '@/data/empresa/agruparPor'
import type { ContaFinanceira } from '../../contas/tipos'
import { carimbosDaConta, carimbosDoTitulo } from './carimbos'
import { linhaDeSaldo } from './lerOfx'
import { chaveDeProva, fitidSemProva, novaLinhaDoExtrato } from './linha'
import { JA_IGNORADA } from './sessao'
import type { Ato, Feito, LinhaDoExtrato, Titulos, TransacaoDoExtrato } from './tipos'
import { distanciaEmDias, LADO_DA_COLECAO, tituloCancelado } from './titulo'

interface Prova {
  data: Dia
  valorCentavos: number | null
}

export type JaFeitas = ReadonlyMap<string, Feito & { prova?: Prova }>
type Vistas = ReadonlyMap<string, LinhaDoExtrato>
export type MemoriaDaConta = Pick<ContaFinanceira, 'id' | 'fitidsIgnorados' | 'ignoradosComProva'> | null | undefined

function provasDosTitulos({ faturas, despesas }: Titulos, contaId: string | undefined): Map<string, Prova> {
  const carimbos = [...faturas, ...despesas].flatMap(um => (tituloCancelado(um) ? [] : carimbosDoTitulo(um, contaId)))
  return new Map(
    carimbos.flatMap(({ fitid, em, rateio }) => {
      const prova = { data: em.slice(0, 10), valorCentavos: rateio?.totalCentavos ?? null }
      return [fitid, `${fitid}@${em}`].map((chave): [string, Prova] => [chave, prova])
    }),
  )
}

/** O que a conta já resolveu: os carimbos dos títulos e as linhas ignoradas de vez. */
export function jaFeitasDaConta(titulos: Titulos, conta: MemoriaDaConta, ato: Ato): JaFeitas {
  const feitas = new Map<string, Feito & { prova?: Prova }>()
  const provas = provasDosTitulos(titulos, conta?.id)
  for (const [fitid, daLinha] of carimbosDaConta(titulos, conta?.id)) {
    feitas.set(fitid, { acao: 'anterior', titulos: daLinha, ...ato, prova: provas.get(fitid) })
    // O identificador repetido de um mês para outro: cada dia responde pelos seus títulos.
    for (const [data, doDia] of agruparPor(daLinha, ({ em }) => em))
      feitas.set(`${fitid}@${data}`, {
        acao: 'anterior',
        titulos: doDia,
        ...ato,
        prova: provas.get(`${fitid}@${data}`),
      })
  }
  const ignorada: Feito = { acao: 'ignorada', titulos: [], motivo: JA_IGNORADA, ...ato }
  const primeiras = new Map<string, Prova>()
  for (const chave of conta?.ignoradosComProva ?? []) {
    const [, fitid, data, valor] = /^(.+)~(\d{4}-\d\d-\d\d)~(-?\d+)$/.exec(chave) ?? []
    if (!fitid || !data) continue
    const prova = { data, valorCentavos: Number(valor) }
    if (!feitas.has(chave)) feitas.set(chave, { ...ignorada, prova })
    if (!primeiras.has(fitid)) primeiras.set(fitid, prova)
  }
  for (const fitid of conta?.fitidsIgnorados ?? [])
    if (!feitas.has(fitid)) feitas.set(fitid, { ...ignorada, prova: primeiras.get(fitid) })
  return feitas
}

// O carimbo guarda o valor sem o sinal.
const mesmoValor = ({ valorCentavos }: Prova, transacao: TransacaoDoExtrato) =>
  valorCentavos === null || Math.abs(valorCentavos) === Math.abs(transacao.valorCentavos)

const DIAS_DA_POSSIVEL_MESMA = 5

const nomeDoBanco = (fitid: string) => fitid.split('~')[0]!
const movimentoDe = (fitid: string, data: Dia, valorCentavos: number) =>
  `${nomeDoBanco(fitid).replace(/#\d+$/, '')}|${data}|${valorCentavos}`

/**
 * O banco que repete o identificador dá "#2" ao movimento que, noutro arquivo, vinha primeiro. Cada um fica com o nome por
 * que já se conhece; dois iguais no mesmo dia continuam a ser dois.
 */
export function comONomeConhecido(
  transacoes: readonly TransacaoDoExtrato[],
  naFila: Iterable<LinhaDoExtrato>,
  jaFeitas: JaFeitas = new Map(),
): TransacaoDoExtrato[] {
  const nomes = new Map<string, Map<string, string>>()
  const lembrar = (fitid: string, data: Dia, valorCentavos: number) => {
    const movimento = movimentoDe(fitid, data, valorCentavos)
    const dele = nomes.get(movimento) ?? new Map<string, string>()
    if (!dele.has(nomeDoBanco(fitid))) nomes.set(movimento, dele.set(nomeDoBanco(fitid), fitid))
  }
  for (const { fitid, data, valorCentavos } of naFila) lembrar(fitid, data, valorCentavos)
  for (const [chave, { prova, titulos }] of jaFeitas) {
    if (!prova?.valorCentavos) continue
    const saiu = !!titulos[0] && LADO_DA_COLECAO[titulos[0].colecao] === 'despesa'
    const fitid = chave.replace(/@\d{4}-\d\d-\d\d$/, '')
    lembrar(fitid, prova.data, saiu ? -prova.valorCentavos : prova.valorCentavos)
  }
  const deles = ({ fitid, data, valorCentavos }: TransacaoDoExtrato) =>
    nomes.get(movimentoDe(fitid, data, valorCentavos))
  for (const transacao of transacoes) {
    const conhecidos = deles(transacao)
    const doBanco = nomeDoBanco(transacao.fitid)
    if (conhecidos?.has(doBanco)) conhecidos.set(doBanco, '')
  }
  return transacoes.map(transacao => {
    const conhecidos = deles(transacao)
    if (!conhecidos || conhecidos.has(nomeDoBanco(transacao.fitid))) return transacao
    const [doBanco, fitid] = [...conhecidos].find(([, nome]) => nome) ?? []
    if (!doBanco || !fitid) return transacao
    conhecidos.set(doBanco, '')
    return { ...transacao, fitid }
  })
}

interface Classificada {
  transacao: TransacaoDoExtrato
  repetida?: true
  feito?: Feito
  alerta?: LinhaDoExtrato['alerta']
}

function classificarTransacao(original: TransacaoDoExtrato, vistas: Vistas, jaFeitas: JaFeitas): Classificada {
  // A que já chega renumerada pode ter sido resolvida com o identificador do banco.
  const transacao = { ...original, fitid: fitidSemProva(original) }
  const { fitid, data } = transacao
  const renumerada = { ...transacao, fitid: chaveDeProva(transacao) }
  const vista = vistas.get(fitid)
  const resolvida = jaFeitas.get(fitid)
  const pelaProva = jaFeitas.get(renumerada.fitid)
  if (vista?.data === data && vista.valorCentavos === transacao.valorCentavos) return { transacao, repetida: true }
  if (vistas.has(renumerada.fitid)) return { transacao: renumerada, repetida: true }
  if (pelaProva) return { transacao: renumerada, feito: pelaProva }
  if (!vista && resolvida) {
    const { prova } = resolvida
    const doDia = jaFeitas.get(`${fitid}@${data}`)
    if (!prova || (prova.data === data ? mesmoValor(prova, transacao) : doDia))
      return { transacao, feito: doDia ?? resolvida }
  }
  const outra = vista ?? resolvida?.prova
  if (!outra) return { transacao }
  const podeSerAMesma =
    resolvida?.acao === 'anterior' &&
    mesmoValor(outra, transacao) &&
    distanciaEmDias(outra.data, data) <= DIAS_DA_POSSIVEL_MESMA
  if (!podeSerAMesma) return { transacao: renumerada }
  const titulos = resolvida.titulos.slice(0, 3).map(({ colecao, id, descricao }) => ({ colecao, id, descricao }))
  return { transacao: renumerada, alerta: { tipo: 'possivel-mesma', titulos, data: outra.data } }
}

export function linhasNovas(transacoes: readonly TransacaoDoExtrato[], vistas: Vistas, jaFeitas: JaFeitas) {
  const lidas = { novasLinhas: [] as LinhaDoExtrato[], repetidas: 0, jaResolvidas: 0, renumeradas: 0 }
  const tratadas = new Set<string>()
  for (const original of transacoes) {
    if (linhaDeSaldo(original.memo)) continue
    const { transacao, repetida, feito, alerta } = classificarTransacao(original, vistas, jaFeitas)
    if (tratadas.has(transacao.fitid)) continue
    tratadas.add(transacao.fitid)
    if (transacao.fitid !== original.fitid) lidas.renumeradas++
    if (feito) lidas.jaResolvidas++
    if (repetida) lidas.repetidas++
    else lidas.novasLinhas.push({ ...novaLinhaDoExtrato(transacao, feito), ...(alerta && { alerta }) })
  }
  return lidas
}

const DO_SISTEMA = { porNome: 'sistema', porUid: null, em: '' }

/** As linhas de um arquivo sem conciliação salva, conferidas agora com o que está baixado. */
export function linhasDoArquivo(
  pedido: Titulos & { transacoes: readonly TransacaoDoExtrato[]; conta: MemoriaDaConta },
): LinhaDoExtrato[] {
  const jaFeitas = jaFeitasDaConta(pedido, pedido.conta, DO_SISTEMA)
  return linhasNovas(comONomeConhecido(pedido.transacoes, [], jaFeitas), new Map(), jaFeitas).novasLinhas
}
