import type { Dia } from '@/data/calendario/dias'
import { agruparPor } from '@/data/empresa/agruparPor'
import type { ContaFinanceira } from '../../contas/tipos'
import { carimbosDaConta, type TituloCarimbado } from './carimbos'
import { linhaDeSaldo } from './lerOfx'
import { chaveDeProva, comecoDoMemo, fitidSemProva, type Identificada, mesmoMemo, novaLinhaDoExtrato } from './linha'
import { JA_IGNORADA, saiuComOExtrato } from './sessao'
import type { Ato, Feito, LinhaDoExtrato, TituloDoFeito, Titulos, TransacaoDoExtrato } from './tipos'
import { distanciaEmDias } from './titulo'

interface Prova {
  data: Dia
  valorCentavos: number | null
  memo?: string
}

export type JaFeitas = ReadonlyMap<string, Feito & { prova?: Prova }>
type Vistas = ReadonlyMap<string, LinhaDoExtrato>
export type MemoriaDaConta =
  Pick<ContaFinanceira, 'id' | 'tipo' | 'fitidsIgnorados' | 'ignoradosComProva'> | null | undefined

/** A do último título que vale: os de uma linha podem ser de dias diferentes, se o banco lhe repete o identificador. */
function provaDosTitulos(titulos: readonly TituloCarimbado[]): Prova | undefined {
  const ultimo = titulos.findLast(({ cancelado }) => !cancelado)
  return ultimo && { data: ultimo.em.slice(0, 10), valorCentavos: ultimo.linhaCentavos, memo: ultimo.memo }
}

function lerProva(chave: string): { fitid: string; prova?: Prova } {
  const [, fitid, data, valor] = /^(.+)~(\d{4}-\d\d-\d\d)~(-?\d+)$/.exec(chave) ?? []
  return fitid && data ? { fitid, prova: { data, valorCentavos: Number(valor) } } : { fitid: chave }
}

/** O dia e o valor do que a conta ignora; não se sabem das linhas ignoradas antes de se guardar a prova. */
export const provasDoIgnorado = ({ fitidsIgnorados = [], ignoradosComProva = [] }: NonNullable<MemoriaDaConta>) =>
  [...new Set([...ignoradosComProva, ...fitidsIgnorados])].flatMap(chave => lerProva(chave).prova ?? [])

/** Se a conta ignora a linha de vez. Só o identificador sem prova, de antes de ela se guardar, vale para qualquer dia. */
export function ignoradasDeVez(conta: MemoriaDaConta): (linha: Identificada) => boolean {
  const { fitidsIgnorados = [], ignoradosComProva = [] } = conta ?? {}
  const chaves = new Set([...fitidsIgnorados, ...ignoradosComProva])
  const comProva = new Set(ignoradosComProva.map(chave => lerProva(chave).fitid))
  return linha => chaves.has(chaveDeProva(linha)) || (chaves.has(linha.fitid) && !comProva.has(linha.fitid))
}

/** O que a conta já resolveu: os carimbos dos títulos e as linhas ignoradas de vez. */
export function jaFeitasDaConta(titulos: Titulos, conta: MemoriaDaConta, ato: Ato): JaFeitas {
  const feitas = new Map<string, Feito & { prova?: Prova }>()
  const anterior = (daLinha: TituloCarimbado[]) =>
    ({ acao: 'anterior', titulos: daLinha, ...ato, prova: provaDosTitulos(daLinha) }) as const
  for (const [fitid, daLinha] of carimbosDaConta(titulos, conta?.id)) {
    feitas.set(fitid, anterior(daLinha))
    // O identificador repetido de um mês para outro: cada dia responde pelos seus títulos.
    for (const [data, doDia] of agruparPor(daLinha, ({ em }) => em)) feitas.set(`${fitid}@${data}`, anterior(doDia))
  }
  const ignorada: Feito = { acao: 'ignorada', titulos: [], motivo: JA_IGNORADA, ...ato }
  const primeiras = new Map<string, Prova>()
  for (const chave of conta?.ignoradosComProva ?? []) {
    const { fitid, prova } = lerProva(chave)
    if (!prova) continue
    if (!feitas.has(chave)) feitas.set(chave, { ...ignorada, prova })
    if (!primeiras.has(fitid)) primeiras.set(fitid, prova)
  }
  // A linha que já vinha renumerada só se guarda aqui, e traz a prova no próprio nome.
  for (const fitid of conta?.fitidsIgnorados ?? [])
    if (!feitas.has(fitid)) feitas.set(fitid, { ...ignorada, prova: lerProva(fitid).prova ?? primeiras.get(fitid) })
  return feitas
}

const mesmoValor = ({ valorCentavos }: Prova, transacao: TransacaoDoExtrato) =>
  valorCentavos === null || valorCentavos === transacao.valorCentavos

const DIAS_DA_POSSIVEL_MESMA = 5

const nomeDoBanco = (fitid: string) => fitid.split('~')[0]!
const nomeSemNumero = ({ fitid }: Identificada) => nomeDoBanco(fitid).replace(/#\d+$/, '')
export const diaEValor = ({ data, valorCentavos }: Identificada): string => `${data}|${valorCentavos}`
/** Igual em todos os arquivos, chame o banco como chamar a linha. */
export const movimentoDe = (linha: Identificada): string => `${nomeSemNumero(linha)}|${diaEValor(linha)}`

type Conhecida = Identificada & { memo?: string }

const diaValorETexto = (linha: Conhecida) => `${diaEValor(linha)}|${comecoDoMemo(linha.memo ?? '')}`

const comProva = (jaFeitas: JaFeitas): Conhecida[] =>
  [...jaFeitas].flatMap(([chave, { prova }]) => {
    if (!prova?.valorCentavos) return []
    return [{ ...prova, fitid: chave.replace(/@\d{4}-\d\d-\d\d$/, ''), valorCentavos: prova.valorCentavos }]
  })

/** Se o banco já deu um número a dois movimentos: só então um número novo pode ser de um movimento conhecido. */
export const repeteOsNumeros = (linhas: readonly Conhecida[]): boolean =>
  [...agruparPor(linhas, nomeSemNumero).values()].some(([primeira, ...outras]) =>
    outras.some(
      uma =>
        diaEValor(uma) !== diaEValor(primeira!) || (uma.memo && primeira!.memo && !mesmoMemo(uma.memo, primeira!.memo)),
    ),
  )

/** Se já se resolveu uma linha deste dia e valor, ainda que com outro número. */
export function haIgualFeita(jaFeitas: JaFeitas, linha: TransacaoDoExtrato): boolean {
  const feitas = comProva(jaFeitas)
  const repete = repeteOsNumeros([...feitas, linha])
  return feitas.some(
    feita =>
      movimentoDe(feita) === movimentoDe(linha) ||
      (repete && diaEValor(feita) === diaEValor(linha) && mesmoMemo(feita.memo, linha.memo)),
  )
}

/** O nome de cada uma de várias linhas do mesmo dia e valor. Quem é quem, diz primeiro o texto do banco. */
function nomesDasIguais(iguais: readonly TransacaoDoExtrato[], conhecidas: readonly Conhecida[]) {
  const nomes = new Map<TransacaoDoExtrato, string>()
  const livres = new Map(conhecidas.map(uma => [nomeDoBanco(uma.fitid), uma]))
  const dar = (transacao: TransacaoDoExtrato, { fitid }: Conhecida) => {
    nomes.set(transacao, fitid)
    livres.delete(nomeDoBanco(fitid))
  }
  const casar = (chave: (uma: Conhecida) => string | undefined) => {
    const porChave = agruparPor([...livres.values()], chave)
    for (const transacao of iguais) {
      const qual = nomes.has(transacao) ? undefined : chave(transacao)
      const achada = qual === undefined ? undefined : porChave.get(qual)?.shift()
      if (achada) dar(transacao, achada)
    }
  }
  const texto = ({ memo }: Conhecida) => (memo === undefined ? undefined : comecoDoMemo(memo))
  const nome = ({ fitid }: Conhecida) => nomeDoBanco(fitid)
  casar(uma => (uma.memo === undefined ? undefined : `${nome(uma)}|${texto(uma)}`))
  casar(texto)
  casar(nome)
  casar(movimentoDe)
  const novas = () => iguais.filter(transacao => !nomes.has(transacao))
  // Das ignoradas de vez só se guardam o dia e o valor: havendo mais movimentos do que elas, não se sabe qual se ignorou.
  const semTexto = [...livres.values()].filter(({ memo }) => memo === undefined)
  if (novas().length <= semTexto.length) for (const [i, transacao] of novas().entries()) dar(transacao, semTexto[i]!)
  // As que sobram são novas. A que perdeu o seu número para outra fica com um que ninguém use.
  const dados = new Set([...nomes.values()].map(nomeDoBanco))
  const vagos = [...nomes.keys()].map(({ fitid }) => fitid).filter(fitid => !dados.has(fitid) && !livres.has(fitid))
  for (const [i, transacao] of novas().entries())
    if (dados.has(nomeDoBanco(transacao.fitid)))
      nomes.set(transacao, vagos.shift() ?? `${nomeSemNumero(transacao)}#${iguais.length + i + 1}`)
  return nomes
}

type Lida = TransacaoDoExtrato & Pick<LinhaDoExtrato, 'alerta'>

const possivelMesma = (titulos: readonly TituloDoFeito[], data: Dia): Lida['alerta'] => ({
  tipo: 'possivel-mesma',
  titulos: titulos.slice(0, 3).map(({ colecao, id, descricao }) => ({ colecao, id, descricao })),
  data,
})

/**
 * O banco que repete o identificador dá "#2" ao movimento que, noutro arquivo, vinha primeiro; há o que os conta desde 1 em cada
 * arquivo, e o que os inventa todos de novo. Cada um fica com o nome por que já se conhece; dois iguais no mesmo dia continuam a
 * ser dois.
 */
export function comONomeConhecido(
  transacoes: readonly TransacaoDoExtrato[],
  naFila: readonly LinhaDoExtrato[],
  jaFeitas: JaFeitas = new Map(),
  conta?: Pick<ContaFinanceira, 'tipo'> | null,
): Lida[] {
  const todas: Conhecida[] = [...comProva(jaFeitas).toReversed(), ...naFila.toReversed()]
  if (!todas.length) return [...transacoes]
  const nomes = new Map<TransacaoDoExtrato, string>()
  const alertas = new Map<TransacaoDoExtrato, Lida['alerta']>()
  function nomear(
    quais: readonly TransacaoDoExtrato[],
    entre: readonly Conhecida[],
    chave: (linha: Conhecida) => string,
  ) {
    const conhecidas = agruparPor(entre, chave)
    for (const [qual, iguais] of agruparPor(quais, chave))
      for (const [transacao, fitid] of nomesDasIguais(iguais, conhecidas.get(qual) ?? [])) nomes.set(transacao, fitid)
  }
  if (repeteOsNumeros([...todas, ...transacoes])) nomear(transacoes, todas, diaEValor)
  else {
    nomear(transacoes, todas, movimentoDe)
    const [conhecidos, vieram] = [todas, transacoes].map(umas => new Set(umas.map(movimentoDe)))
    const novas = transacoes.filter(uma => !conhecidos!.has(movimentoDe(uma)))
    // O que já se conhecia e não vem pelo número pode vir com outro. Na fatura do cartão não: cada parcela volta com o dia da compra.
    const semNumero = conta?.tipo === 'cartao' ? [] : todas.filter(uma => !vieram!.has(movimentoDe(uma)))
    const comTexto = semNumero.filter(uma => uma.memo !== undefined)
    const jaVistas = new Set(comTexto.map(uma => nomeDoBanco(uma.fitid)))
    const soIgnoradas = semNumero.filter(uma => !jaVistas.has(nomeDoBanco(uma.fitid)))
    const iguais = new Map([
      ...soIgnoradas.map(uma => [diaEValor(uma), uma] as const),
      ...comTexto.map(uma => [diaValorETexto(uma), uma] as const),
    ])
    const igualA = (uma: TransacaoDoExtrato) => iguais.get(diaValorETexto(uma)) ?? iguais.get(diaEValor(uma))
    const voltam = novas.filter(igualA)
    if (new Set(voltam.map(diaValorETexto)).size > 1) {
      nomear(novas, comTexto, diaValorETexto)
      const faltam = novas.filter(uma => !nomes.has(uma))
      nomear(faltam, soIgnoradas, diaEValor)
    } else {
      // Um só não prova que o banco mudou os números: pode ser o segundo de dois iguais, num arquivo sem o primeiro. Decide quem o vê.
      const sairam = new Set<Conhecida>(naFila.filter(saiuComOExtrato))
      for (const uma of voltam) {
        const { fitid, data } = igualA(uma)!
        const feita = jaFeitas.get(`${fitid}@${data}`) ?? jaFeitas.get(fitid)
        if (!sairam.has(igualA(uma)!)) alertas.set(uma, possivelMesma(feita?.titulos ?? [], data))
      }
    }
  }
  return transacoes.map(transacao => {
    const [fitid, alerta] = [nomes.get(transacao) ?? transacao.fitid, alertas.get(transacao)]
    return fitid === transacao.fitid && !alerta ? transacao : { ...transacao, fitid, ...(alerta && { alerta }) }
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
  const doDia = jaFeitas.get(`${fitid}@${data}`) ?? resolvida
  const { prova } = doDia ?? {}
  if (!vista && doDia && (!prova || (prova.data === data && mesmoValor(prova, transacao))))
    return { transacao, feito: doDia }
  // O identificador é de outra linha da fila, mas este movimento também já se resolveu com ele.
  if (vista && prova?.data === data && prova.valorCentavos === transacao.valorCentavos)
    return { transacao: renumerada, feito: doDia }
  const outra = vista ?? resolvida?.prova
  if (!outra) return { transacao }
  const podeSerAMesma =
    resolvida?.acao === 'anterior' &&
    mesmoValor(outra, transacao) &&
    distanciaEmDias(outra.data, data) <= DIAS_DA_POSSIVEL_MESMA
  if (!podeSerAMesma) return { transacao: renumerada }
  return { transacao: renumerada, alerta: possivelMesma(resolvida.titulos, outra.data) }
}

export function linhasNovas(transacoes: readonly Lida[], vistas: Vistas, jaFeitas: JaFeitas) {
  const lidas = { novasLinhas: [] as LinhaDoExtrato[], repetidas: 0, jaResolvidas: 0, renumeradas: 0 }
  const [tratadas, naFila] = [new Set<string>(), new Map(vistas)]
  for (const original of transacoes) {
    if (linhaDeSaldo(original.memo)) continue
    const { transacao, repetida, feito, alerta = original.alerta } = classificarTransacao(original, naFila, jaFeitas)
    if (tratadas.has(transacao.fitid)) continue
    tratadas.add(transacao.fitid)
    if (transacao.fitid !== original.fitid) lidas.renumeradas++
    if (feito) lidas.jaResolvidas++
    if (repetida) lidas.repetidas++
    else {
      const linha = { ...novaLinhaDoExtrato(transacao, feito), ...(alerta && !feito && { alerta }) }
      lidas.novasLinhas.push(linha)
      naFila.set(linha.fitid, linha)
    }
  }
  return lidas
}

const DO_SISTEMA = { porNome: 'sistema', porUid: null, em: '' }

/** As linhas de um arquivo sem conciliação salva, conferidas agora com o que está baixado. */
export function linhasDoArquivo(
  pedido: Titulos & { transacoes: readonly TransacaoDoExtrato[]; conta: MemoriaDaConta },
): LinhaDoExtrato[] {
  const jaFeitas = jaFeitasDaConta(pedido, pedido.conta, DO_SISTEMA)
  return linhasNovas(comONomeConhecido(pedido.transacoes, [], jaFeitas, pedido.conta), new Map(), jaFeitas).novasLinhas
}
