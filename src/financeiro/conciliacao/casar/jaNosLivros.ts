import { diaBr } from '@/data/calendario/textos'
import { mapaPorId } from '@/data/empresa/mapaPorId'
import type { Despesa } from '@/data/lancamentos/despesa'
import { formatarCentavos } from '@/data/texto/dinheiro'
import type { ContaFinanceira, Transferencia } from '../../contas/tipos'
import { type Cadastrado, donosDoDocumento, ehDinheiroDeOutro } from '../linhas/donoDoDocumento'
import { ehSalarioDaFolha, oQuePagaDaFolha, pagaSeEmPartes, partesDaFolha } from '../linhas/folha'
import { contaDaCasaNoMemo, ehCompraNoDebito, favorecidoDoMemo } from '../linhas/memo'
import type { ParteDaFolha } from '../linhas/tipos'
import type { Candidato } from './agendaDeTitulos'
import { type BaixaAConfirmar, type LinhaPorExplicar, type Livros, procuradorDoQueConfirmar } from './baixasDaLinha'
import { procuradorDaContaDeQuemCobrou } from './contaDeQuemCobrou'
import { procuradorDeContasJuntas } from './contasJuntas'
import { procuradorDeRecorrentes } from './contasQueSeRepetem'
import { procuradorDoDevido } from './devidoNaLinha'
import { nomeiaQuemRecebeu, procuradorDoQueVolta } from './dinheiroQueVolta'
import { procuradorDaFolhaPorPagar } from './folhaPorPagar'
import { procuradorDoPagoDuasVezes } from './pagoDuasVezes'
import { procuradorDeQuemRecebeu } from './quemRecebeu'
import { procuradorDoSalarioPagoDeNovo } from './salarioPagoDeNovo'
import { procuradorDeTransferencias } from './soMudouDeConta'
import { type EmAberto, procuradorDeCandidatos } from './sugerirConciliacao'
import { valorProximo } from './titulo'

/** O que não se resolve com um botão da linha: diz o que é, e o que fazer. */
export interface Recado {
  texto: string
  /** A conta que se abre para o corrigir. */
  despesaId?: string
  /** A despesa que se cria nesta categoria é a certa, e não conta nada duas vezes. */
  categoriaId?: string
  /** E neste posto. */
  postoId?: string
  /** As que a linha paga juntas, ou a de que paga uma parte. */
  juntas?: readonly string[]
  /** Ainda que haja um título do valor exato, alguém tem de ver a linha. */
  pedeUmOlhar?: true
  /** Quanto era cada salário que o banco devolveu neste dinheiro. */
  salariosQueVoltaram?: readonly number[]
  /** A conta que pode ser esta, e o que lhe falta antes de se pagar, para quem não tem uma linha a casar. */
  antesDeSePagar?: string
}

export interface JaNosLivros {
  /** Em aberto, de valor igual ou parecido. */
  candidatos: readonly Candidato[]
  /** Dados por pagos ou recebidos à mão. */
  aConfirmar: readonly BaixaAConfirmar[]
  /** As do mesmo valor que foram para outro, ou vieram dele: a linha nomeia alguém que também tem uma, e a dele vem antes. */
  aConfirmarDeOutros: readonly BaixaAConfirmar[]
  /** Folhas em aberto de que a linha pode ser uma parte. */
  folha: readonly ParteDaFolha[]
  /** A outra conta da casa para onde o dinheiro foi, ou de onde veio. */
  contaCitada: ContaFinanceira | null
  /** A que já se registrou com essa conta, e espera por esta linha. */
  transferencia: Transferencia | null
  recados: readonly Recado[]
}

export interface Pergunta extends LinhaPorExplicar {
  /** A categoria em que se lançaria a despesa. */
  categoriaId?: string | null
  postoId?: string | null
  /** O cliente a quem se daria o recebimento. */
  clienteId?: string | null
}

const talvezMudeDeConta = ({ nome }: Cadastrado): Recado => ({
  texto: `O banco nomeia ${nome}, que é da casa: se o dinheiro só mudou de conta, registre a transferência.`,
})

/** De quem é cada título, pelo que ele próprio diz. */
function donosDosTitulos({ despesas, faturas, nomesDeClientes }: Livros): NonNullable<Livros['sobreOTitulo']> {
  const [despesaDe, faturaDe] = [mapaPorId(despesas), mapaPorId(faturas)]
  return ({ lado, id }) => {
    if (lado === 'fatura') return { nome: nomesDeClientes?.get(faturaDe.get(id)?.clienteId ?? '') }
    const despesa = despesaDe.get(id)
    return { nome: despesa?.fornecedorNome, documento: despesa?.fornecedorDocumento }
  }
}

/** O que se devia a uma pessoa só sai das contas dela, e nunca das guias. */
function podePagarAFolha(linha: LinhaPorExplicar, despesa: Despesa): boolean {
  if (linha.contasDaFolha) return linha.contasDaFolha.ids.has(despesa.id)
  const quais = oQuePagaDaFolha(linha)
  return quais === 'guias' || (quais === 'salarios' && ehSalarioDaFolha(despesa))
}

/** Quem diz se uma linha nomeia quem uma despesa pagou, e se um título se lhe oferece: um valor parecido serve a muita gente. */
function deQuemEDaLinha(livros: Livros) {
  const { despesas, cadastrados, sobreOTitulo = donosDosTitulos(livros) } = livros
  const despesaDe = mapaPorId(despesas)
  const pagasEmPartes = new Set(despesas.filter(pagaSeEmPartes).map(({ id }) => id))
  return (linha: LinhaPorExplicar, daCasa: ContaFinanceira | null) => {
    function nomeia({ id }: Candidato): boolean {
      const despesa = despesaDe.get(id)
      return !!despesa && nomeiaQuemRecebeu(linha.memo, despesa)
    }
    const noDebito = linha.valorCentavos < 0 && ehCompraNoDebito(linha.memo)
    const ehDeOutro = (um: Candidato) => !!cadastrados && ehDinheiroDeOutro(linha, sobreOTitulo(um), cadastrados)
    function podeSer(um: Candidato & Pick<BaixaAConfirmar, 'parteDaFolha'>): boolean {
      if (noDebito && !nomeia(um)) return false
      if (um.valorExato) return true
      if (pagasEmPartes.has(um.id) && !podePagarAFolha(linha, despesaDe.get(um.id)!)) return false
      if (um.parteDaFolha !== undefined) return true
      // A linha é o que se devia a alguém, ao centavo: o que sobrar nesta conta é dos outros.
      if (linha.contasDaFolha?.ids.has(um.id)) return false
      // Do que entra, só se acha de valor parecido o que deve quem pagou.
      return !daCasa && !(linha.valorCentavos < 0 && ehDeOutro(um))
    }
    /** O banco nomeia alguém conhecido, e é dele uma destas, do valor da linha. */
    function haDeQuemSeNomeia(todas: readonly Candidato[], donos: readonly Cadastrado[]): boolean {
      const diz = ({ nome, documento }: ReturnType<typeof sobreOTitulo>) => !!(nome || documento)
      return donos.length > 0 && todas.some(um => um.valorExato && diz(sobreOTitulo(um)) && !ehDeOutro(um))
    }
    /** O banco não diz a quem pagou, e há uma conta deste valor que não é da folha. */
    const podeSerUmaConta = (todas: readonly Candidato[]): boolean =>
      !favorecidoDoMemo(linha.memo) && todas.some(um => um.valorExato && !pagasEmPartes.has(um.id))
    return { nomeia, podeSer, ehDeOutro, haDeQuemSeNomeia, podeSerUmaConta }
  }
}

const SEM_RESPOSTA: JaNosLivros = {
  candidatos: [],
  aConfirmar: [],
  aConfirmarDeOutros: [],
  folha: [],
  contaCitada: null,
  transferencia: null,
  recados: [],
}

type Resposta = Partial<JaNosLivros> | null | undefined | false
type Caso<Sabido extends readonly unknown[]> = (...sabido: Sabido) => Resposta

function primeiraResposta<S extends readonly unknown[]>(casos: readonly Caso<S>[], ...sabido: S): Resposta {
  for (const caso of casos) {
    const resposta = caso(...sabido)
    if (resposta) return resposta
  }
  return null
}

function dizer(...quais: (Recado | null | undefined)[]): Resposta {
  const recados = quais.filter(recado => !!recado)
  return recados.length > 0 && { recados }
}

/**
 * "Este dinheiro já está nos livros?" Prepara uma vez o que está lançado em volta do dia, e devolve quem responde por cada
 * movimento. Quem já procurou os títulos em aberto dele traz os `candidatos`.
 */
export function jaNosLivros(livros: Livros & { fechadoAte?: string | null }) {
  const { despesas, contaId, contas = [], cadastrados } = livros
  const confirmar = procuradorDoQueConfirmar(livros)
  const folhaDe = partesDaFolha(despesas, contaId ?? undefined)
  const recorrentes = procuradorDeRecorrentes(livros)
  const contasJuntas = procuradorDeContasJuntas(despesas)
  const folhaPorPagar = procuradorDaFolhaPorPagar(despesas)
  const voltou = procuradorDoQueVolta(livros)
  const pagoDuasVezes = procuradorDoPagoDuasVezes(livros)
  const deQuemCobrou = procuradorDaContaDeQuemCobrou(despesas)
  const quem = procuradorDeQuemRecebeu(livros.devidos)
  const oQueSeDevia = procuradorDoDevido(livros, quem)
  const pagoDeNovo = procuradorDoSalarioPagoDeNovo(livros, quem, entrou =>
    responder(entrou).recados.flatMap(({ salariosQueVoltaram = [] }) => salariosQueVoltaram),
  )
  const jaTransferido = procuradorDeTransferencias(livros)
  const deQuemE = deQuemEDaLinha(livros)
  let emAberto: ReturnType<typeof procuradorDeCandidatos> | undefined

  function recadosDaSaida(linha: Pergunta, candidatos: readonly Candidato[], temFolha: boolean): Recado[] {
    const { porPagar, jaPagas, porLancar } = recorrentes(linha, candidatos)
    return [
      ...pagoDuasVezes(linha).map(texto => ({ texto })),
      ...porPagar,
      ...jaPagas,
      ...(candidatos.length || temFolha ? [] : [...deQuemCobrou(linha), ...folhaPorPagar(linha)]),
      ...porLancar,
    ]
  }

  /** O que se pagou à mão por um valor parecido pode ser a conta de antes, ou de outro posto, e a linha, a que ainda se deve. */
  function recadosDaParecida(linha: Pergunta, oferecidas: readonly Candidato[]): Recado[] {
    const { porPagar, porLancar } = recorrentes(linha, oferecidas)
    return [...porPagar, ...porLancar]
  }

  /** O que se sabe de uma linha, antes de responder por ela. */
  function estudar(comoVeio: Pergunta, achados?: EmAberto) {
    const funcionario = quem.quemRecebeu(comoVeio)
    const pergunta = funcionario ? { ...comoVeio, funcionario } : comoVeio
    const { valorCentavos } = pergunta
    const saiu = valorCentavos < 0
    const donos = cadastrados ? donosDoDocumento(pergunta, cadastrados) : []
    const empresas = donos.filter(({ empresaId }) => empresaId)
    const daCasa = contaDaCasaNoMemo(pergunta, contas, contaId)
    const devido = saiu ? oQueSeDevia(pergunta) : null
    const linha = devido ? { ...pergunta, contasDaFolha: devido.contas } : pergunta
    const { nomeia, podeSer, ehDeOutro, haDeQuemSeNomeia, podeSerUmaConta } = deQuemE(linha, daCasa)
    if (!achados) emAberto ??= procuradorDeCandidatos(livros)
    const { candidatos: emVolta, divida } = achados ?? emAberto!(linha)
    const possiveis = emVolta.filter(um => !devido?.ehDeOutro(um.id) && podeSer(um))
    const ehIncerto = ({ id, valorExato }: Candidato) => valorExato && !!devido?.ehIncerta(id)
    const abertos = possiveis.map(um => (ehIncerto(um) ? { ...um, valorExato: false } : um))
    const haExato = abertos.some(({ valorExato }) => valorExato)
    const aConfirmar = (divida?.doBanco ? [] : confirmar(linha, haExato)).filter(
      um => podeSer(um) && !um.baixas.some(({ id }) => devido?.ehDeOutro(id)),
    )
    const todos = [...abertos, ...aConfirmar]
    const deOutros = aConfirmar.filter(ehDeOutro)
    return {
      pergunta,
      linha,
      saiu,
      funcionario,
      donos,
      empresas,
      daCasa,
      devido,
      /** O que fazer com o que se devia a alguém. */
      doDevido: (possiveis.some(ehIncerto) && devido?.duvida) || devido?.recado,
      divida,
      abertos,
      haExato,
      aConfirmar,
      aConfirmarDeOutros: deOutros[0] && haDeQuemSeNomeia(todos, donos) ? deOutros : [],
      achou: haExato || aConfirmar.length > 0,
      nomeiaAExata: () => todos.some(um => um.valorExato && nomeia(um)),
      podeSerUmaConta: () => !funcionario && podeSerUmaConta(todos),
    }
  }
  type Estudada = ReturnType<typeof estudar>

  /** Os títulos que se oferecem a uma linha. */
  function oferecer({ linha, abertos, aConfirmar }: Estudada) {
    const perto = abertos.filter(um => valorProximo(um.valorCentavos, Math.abs(linha.valorCentavos)))
    const folha = folhaDe(linha, perto)
    // Com encargos do atraso, um título só se oferece na falta de coisa mais certa.
    const candidatos = folha.length || aConfirmar.length ? perto : abertos
    return { candidatos, folha, semTitulo: !candidatos.length && !aConfirmar.length && !folha.length }
  }
  type Oferta = ReturnType<typeof oferecer>

  /** O salário que voltou, e se paga outra vez. */
  function salarioPagoDeNovo({ pergunta, saiu, daCasa, funcionario, donos, nomeiaAExata }: Estudada): Recado | null {
    const ehDeFora = () => !funcionario && (donos.length > 0 || nomeiaAExata())
    return saiu && !daCasa && !ehDeFora() ? pagoDeNovo(pergunta) : null
  }

  /** Vale o primeiro que responde, e dispensa os títulos que se acharam. */
  const emVezDosTitulos: readonly Caso<[Estudada]>[] = [
    estudada => !estudada.podeSerUmaConta() && dizer(salarioPagoDeNovo(estudada)),
    // A transferência que já se registrou, se a linha não é de alguém de fora.
    ({ pergunta, empresas, funcionario, donos, nomeiaAExata }) => {
      const transferido = jaTransferido(pergunta, empresas)
      const ehDeFora = () => !!funcionario || (donos.length > 0 && !empresas.length) || nomeiaAExata()
      return transferido && !ehDeFora() && { contaCitada: transferido.outra, transferencia: transferido.registro }
    },
    // Várias contas, pagas juntas.
    ({ linha, saiu, devido, doDevido, achou, aConfirmar, haExato, nomeiaAExata }) => {
      if (!saiu || (doDevido && !devido?.emParte) || (achou && nomeiaAExata())) return null
      const umaSo = haExato || aConfirmar.some(um => um.valorExato) ? 'exata' : achou ? 'parecida' : 'nenhuma'
      return dizer(contasJuntas(linha, umaSo))
    },
  ]

  /** Vale o primeiro que tem o que dizer, ao lado dos títulos ou na falta deles. */
  const aoLadoDosTitulos: readonly Caso<[Estudada, Oferta]>[] = [
    // O que tanto pode ser o salário que voltou como a conta do mesmo valor.
    estudada => {
      const recado = estudada.podeSerUmaConta() && salarioPagoDeNovo(estudada)
      return recado && dizer({ ...recado, pedeUmOlhar: true })
    },
    // O que entrou: o dinheiro que voltou, e o que deve quem pagou.
    ({ linha, divida, haExato, aConfirmar, daCasa }) =>
      divida && dizer(...(daCasa ? [] : voltou(linha, haExato, divida)), aConfirmar.length ? null : divida.recado),
    // Só se acharam contas parecidas, já pagas à mão.
    ({ linha, saiu, haExato, aConfirmar }, { candidatos }) =>
      saiu &&
      !haExato &&
      aConfirmar.every(um => !um.valorExato && um.parteDaFolha === undefined) &&
      aConfirmar[0] &&
      dizer(...recadosDaParecida(linha, [...candidatos, ...aConfirmar])),
    // O que se devia a alguém.
    ({ saiu, achou, doDevido }) => saiu && !achou && dizer(doDevido),
    // Uma conta de outro valor, de outro dia, ou por lançar.
    ({ linha, saiu, achou }, { candidatos, folha }) =>
      saiu && !achou && dizer(...recadosDaSaida(linha, candidatos, folha.length > 0)),
    // Na falta de tudo, a folha a que o dinheiro não cabe, ou a conta da casa para onde ele foi.
    ({ devido }, { semTitulo }) => semTitulo && dizer(devido?.seNaoCouber),
    ({ daCasa, empresas: [empresa] }, { semTitulo }) =>
      semTitulo && !daCasa && empresa && dizer(talvezMudeDeConta(empresa)),
    ({ daCasa }, { semTitulo }) => semTitulo && { contaCitada: daCasa },
  ]

  function responder(pergunta: Pergunta, achados?: EmAberto): JaNosLivros {
    const estudada = estudar(pergunta, achados)
    const soIsto = primeiraResposta(emVezDosTitulos, estudada)
    if (soIsto) return { ...SEM_RESPOSTA, ...soIsto }
    const { aConfirmar, aConfirmarDeOutros } = estudada
    const oferta = oferecer(estudada)
    return {
      ...SEM_RESPOSTA,
      candidatos: oferta.candidatos,
      folha: oferta.folha,
      aConfirmar: aConfirmar.filter(um => !aConfirmarDeOutros.includes(um)),
      aConfirmarDeOutros,
      ...primeiraResposta(aoLadoDosTitulos, estudada, oferta),
    }
  }
  return responder
}

export interface TituloExato {
  titulo: Candidato
  /** Já dado por pago ou recebido: a linha só o confirma. */
  aConfirmar?: BaixaAConfirmar
}

/** O título que tem o valor exato da linha. */
export function tituloExato({ candidatos, aConfirmar }: Pick<JaNosLivros, 'candidatos' | 'aConfirmar'>) {
  const baixa = aConfirmar.find(um => um.valorExato)
  const titulo = baixa ?? candidatos.find(um => um.valorExato)
  return titulo ? ({ titulo, aConfirmar: baixa } satisfies TituloExato) : null
}

function qualTitulo({ lado, descricao, doEvento }: Candidato): string {
  const semNome = lado === 'fatura' || doEvento
  return semNome ? `da ${descricao.charAt(0).toLowerCase()}${descricao.slice(1)}` : `de "${descricao}"`
}

interface Novo {
  valorCentavos: number
  /** Os da despesa que se vai criar. */
  categoriaId?: string | null
  postoId?: string | null
}

const jaSeVaiFazer = (recado: Recado, novo: Novo) =>
  !!recado.categoriaId &&
  recado.categoriaId === novo.categoriaId &&
  (!recado.postoId || recado.postoId === novo.postoId)

/** A frase para quem ia lançar este dinheiro outra vez; nula quando não há por que avisar. */
export function avisoDoJaLancado(resposta: JaNosLivros, novoLancamento: Novo): string | null {
  const entrou = novoLancamento.valorCentavos > 0
  const novo = entrou ? 'um recebimento' : 'uma despesa'
  const { candidatos, aConfirmar, folha, contaCitada, transferencia, recados } = resposta
  if (contaCitada && transferencia)
    return `Este dinheiro já consta como transferência ${entrou ? 'de' : 'para'} ${contaCitada.apelido}, em ${diaBr(transferencia.em)}: ligue a linha a ela em "Transferência entre contas".`
  const [[baixa], [aberto]] = [aConfirmar, candidatos]
  const exato = !baixa || baixa.doEvento ? tituloExato(resposta) : null
  if (exato) return `Este valor é o ${qualTitulo(exato.titulo)}. Criar ${novo} contaria o dinheiro duas vezes.`
  const parecido =
    baixa?.texto.replace(' · ', ': ') ??
    (aberto &&
      `Há ${entrou ? 'uma fatura' : 'uma conta por pagar'} de valor parecido: ${aberto.descricao}, ${formatarCentavos(aberto.valorCentavos)}, vence em ${diaBr(aberto.data)}`) ??
    folha[0]?.texto ??
    (contaCitada && `Parece uma transferência ${entrou ? 'de' : 'para'} ${contaCitada.apelido}`)
  if (parecido) return `${parecido}. Se é este dinheiro, criar ${novo} o contaria duas vezes.`
  return recados.find(recado => !jaSeVaiFazer(recado, novoLancamento))?.texto ?? null
}
