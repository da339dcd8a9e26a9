import { novoId } from '@nuvem/comum/caminhos'
import { type Dia, diaDaSemana, diasDoMes, type Mes, somarDias } from '@/data/calendario/dias'
import { agruparPor } from '@/data/empresa/agruparPor'
import { chavesDe } from '@/data/empresa/chavesDe'
import { faturaCancelada, faturaEmitidaOuPaga } from '@/data/empresa/faturas'
import { somaDe } from '@/data/empresa/somaDe'
import type { Despesa, EscritaDeDespesa } from '@/data/lancamentos/despesa'
import { formatarCentavos } from '@/data/texto/dinheiro'
import type { Posto } from '@/escalas/tipos'
import { brutoDaFatura, creditoDaFatura } from '@/faturamento/fatura/dinheiroDaFatura'
import type { Medicao } from '@/faturamento/medir/tipos'
import type { Contrato, Fatura, NotaFiscalServico } from '@/faturamento/tipos'
import { margemClientes } from '@/financeiro/margens/margemClientes'
import { despesaGravar } from '@/financeiro/pagar/chamadas'
import { abrirEscritorio, CONFIG } from './clientes/escritorio'
import { abrirRua, COMECA, MODELOS } from './clientes/rua'
import {
  type Acordo,
  clienteNoMes,
  devidoNoMes,
  diasDeServico,
  mesesDepois,
  mudarPreco,
  type PostoVivido,
  partesDosPostos,
  precoNoMes,
  type Retem,
  reajustar,
  retencaoDe,
  valorDoMes,
} from './clientes/verdade'
import { saltarPara, simular, type Vida } from './paraTestes'

/*
 * Um ano dos clientes: o que se combinou com cada um e quem esteve em cada posto são a verdade. O escritório cadastra, mede e emite pelo
 * que as telas propõem. Cada mês cobra-se uma vez, pelo valor certo e com a retenção certa.
 */

const NOMES =
  `Condomínio Jardim das Acácias|Colégio Santa Mônica|Hospital São Lucas|Supermercados Bom Preço|Transportadora Rio Branco|Clínica Vida Plena
Shopping Norte Sul|Faculdade do Vale|Auto Posto Estrela|Laboratório Central|Construtora Horizonte|Hotel Beira Mar`.split(
    /[|\n]/,
  )
const RETENCOES: readonly Retem[] = [
  {},
  {},
  { pcc: true },
  { inss: 1100 },
  { iss: 500 },
  { inss: 1100, pcc: true, irrf: 100, iss: 500 },
]
const ENDERECO = {
  cep: '24020-000',
  logradouro: 'Rua da Praia',
  numero: '1',
  bairro: 'Centro',
  cidade: 'Niterói',
  uf: 'RJ',
}
const NOTA = { provedor: 'simulado', ambiente: 'homologacao', municipioIbge: '3303302', inscricaoMunicipal: '1' }

const cifra = (d: readonly number[], pesos: string) => {
  const resto = [...pesos].reduce((soma, peso, i) => soma + d[i]! * Number(peso), 0) % 11
  return resto < 2 ? 0 : 11 - resto
}
function cnpjDe(i: number): string {
  const d = [...String(10_234_567 + i * 1_317_911), ...'0001'].map(Number)
  d.push(cifra(d, '543298765432'))
  return [...d, cifra(d, '6543298765432')].join('')
}

/** O valor do contrato reparte-se pelos postos, e cada um se arredonda. */
const CENTAVO_DOS_POSTOS = 1

const regraDe = ({ inss, pcc, irrf, iss }: Retem): Contrato['retencoes'] => ({
  inssRetido: !!inss,
  inssPct: (inss ?? 1100) / 100,
  pccRetido: !!pcc,
  pccPct: 4.65,
  pccPela: 'lei',
  irrfRetido: !!irrf,
  irrfPct: (irrf ?? 100) / 100,
  issRetido: !!iss,
  issPct: (iss ?? 500) / 100,
})

const porCompetencia = (a: Fatura, b: Fatura) => (a.competencia ?? '').localeCompare(b.competencia ?? '')

async function viver({ casa, sorte, balanco, inteira }: Vida) {
  const { gravar, ler } = casa
  const escritorio = abrirEscritorio(casa)
  const acordos: Acordo[] = []
  const [primeiroMes, quantosMeses] = [COMECA.slice(0, 7), inteira ? 12 : 2]
  const ultimoDia = diasDoMes(mesesDepois(primeiroMes, quantosMeses)).at(-1)!

  // ── o tempo ──
  const agenda: { quando: string; fazer: () => Promise<unknown> }[] = []
  const marcar = (dia: Dia, hora: string, fazer: () => Promise<unknown>) =>
    agenda.push({ quando: `${dia} ${hora}`, fazer })
  /** Num dia de escritório. */
  const noEscritorio = (dia: Dia, fazer: () => Promise<unknown>, hora = '14:00') => {
    while (diaDaSemana(dia) % 6 === 0) dia = somarDias(dia, 1)
    marcar(dia, hora, fazer)
  }

  const rua = abrirRua({ casa, sorte, marcar })

  // ── a casa ──
  await gravar('empresas/e', {
    nome: 'Guarda Serviços',
    cnpj: '11222333000181',
    regimeTributario: 'presumido',
    ativo: true,
    fiscal: NOTA,
  })
  await gravar('contas_financeiras/banco', { apelido: 'Movimento', empresaId: 'e', tipo: 'corrente', ativo: true })
  await gravar('config/faturamento', CONFIG)
  await gravar('config/servicos_fiscais', { municipios: [{ ibge: '3303302', nome: 'Niterói', uf: 'RJ', issPct: 5 }] })
  const ipca: Record<Mes, number> = {}
  for (let n = -14; n < 0; n++) ipca[mesesDepois(primeiroMes, n)] = sorte.inteiro(5, 90) / 100

  let quantosClientes = 0
  async function cadastrarCliente(nome: string): Promise<string> {
    const id = `c${quantosClientes++}`
    await gravar(`clientes/${id}`, {
      ...{ nome, status: 'Ativo', cnpj: cnpjDe(quantosClientes), tipoTomador: 'pj_privada', optanteSimples: false },
      enderecoFiscal: { ...ENDERECO, complemento: '' },
    })
    return id
  }

  /** Um contrato, com os postos dele e quem lá trabalha. */
  async function contratar(i: number, medido: boolean, de: Dia): Promise<Acordo> {
    const nome = NOMES[i % NOMES.length]!
    const clienteId = await cadastrarCliente(nome)
    const valorMensalCentavos = sorte.inteiro(80, 400) * 100_00 + sorte.um([0, 0, 47_13])
    const [retem, indice] = [sorte.um(RETENCOES), sorte.um(['IPCA', null] as const)]
    const id = await escritorio.assinar({
      ...{ clienteId, empresaId: 'e', status: 'Ativo', descricao: 'Portaria', valorMensalCentavos, vigenciaInicio: de },
      ...{ diaVencimento: sorte.um([5, 10, 20, 31]), reajusteIndice: indice ?? 'Dissídio da categoria' },
      ...{ enderecos: [ENDERECO], fiscal: { servicoId: 'vigilancia' } },
      ...(Object.keys(retem).length && { retencoes: regraDe(retem) }),
    })
    const acordo: Acordo = {
      ...{
        id,
        nome,
        clientes: [{ desde: de.slice(0, 7), id: clienteId }],
        medido,
        de,
        ate: null,
        retem,
        indice,
        acertos: [],
        descansa: [],
        falhas: new Map(),
        postos: [],
      },
      precos: [{ desde: de.slice(0, 7), centavos: valorMensalCentavos }],
    }
    for (let n = 0; n < (medido ? sorte.inteiro(1, 2) : 1); n++) {
      const posto = {
        id: `p${i}-${n}`,
        nome: `${n ? 'Garagem' : 'Portaria'} ${nome}`,
        modelo: sorte.um(chavesDe(MODELOS)),
      }
      acordo.postos.push({ ...posto, esperados: new Map(), feitos: new Map() })
      if (medido) await rua.abrirPosto(acordo.postos[n]!, acordo, COMECA)
      else await gravar(`postos/${posto.id}`, { nome: posto.nome, clienteId, contratoId: id, status: 'Ativo' })
    }
    acordos.push(acordo)
    return acordo
  }

  // ── o que acontece com um cliente, no dia em que o escritório o sabe ──
  async function passarA(acordo: Acordo, desde: Mes, centavos: number) {
    mudarPreco(acordo, desde, centavos)
    const frases = await escritorio.mudarContrato(acordo.id, { valorMensalCentavos: centavos }, `${desde}-01`)
    await obedecer(acordo, frases)
  }

  /** Faz-se o que a tela manda; o que ela não sabe, pergunta-se ao cliente. */
  async function obedecer(acordo: Acordo, frases: readonly string[]) {
    const porEsclarecer = await escritorio.obedecer(acordo.id, frases)
    if (!porEsclarecer.length) return
    await acertarComOCliente(acordo, porEsclarecer.join(' '))
  }

  async function acertarComOCliente(acordo: Acordo, porque: string) {
    balanco.anotar('por esclarecer', 'abertas', `${acordo.nome}: ${porque}`)
    const { emitidas, cobrado } = cobradoDe(acordo, await ler<Fatura>('faturas'))
    const faturados = new Set(emitidas.flatMap(({ adicional, competencia }) => (adicional ? [] : competencia!)))
    const falta = somaDe([...faturados], mes => devidoNoMes(acordo, mes)) - cobrado
    if (falta > 0) await escritorio.cobrarAMais(acordo.id, falta, 'Diferença combinada com o cliente')
    if (falta < 0) await escritorio.abaterNaPrimeira(acordo.id, -falta)
  }

  function cobradoDe({ id }: Acordo, faturas: readonly Fatura[]) {
    const emitidas = faturas.filter(uma => uma.contratoId === id && !faturaCancelada(uma) && faturaEmitidaOuPaga(uma))
    return { emitidas, cobrado: somaDe(emitidas, um => brutoDaFatura(um) - creditoDaFatura(um)) }
  }

  /** Os que já acabaram, ou vão acabar, sem o escritório o saber. */
  const porSaber = new Set<Acordo>()

  async function fecharPosto(posto: PostoVivido, ultimo: Dia) {
    posto.fecha = ultimo
    await escritorio.fecharPosto(posto.id, somarDias(ultimo, 1))
    await rua.esvaziar([posto], ultimo)
  }

  async function abrirPosto(acordo: Acordo, abre: Dia) {
    const novo = { id: `${acordo.id}-${abre}`, nome: `Recepção ${acordo.nome}`, modelo: sorte.um(chavesDe(MODELOS)) }
    acordo.postos.push({ ...novo, abre, esperados: new Map(), feitos: new Map() })
    await rua.abrirPosto(acordo.postos.at(-1)!, acordo, abre)
  }

  const ACONTECE: Record<string, (acordo: Acordo, dia: Dia) => unknown> = {
    /** O dissídio assina-se, e vale de um mês que já pode ter passado. */
    dissidio: (acordo, dia) =>
      noEscritorio(dia, async () => {
        const desde = [mesesDepois(dia.slice(0, 7), -sorte.inteiro(0, 3)), acordo.precos.at(-1)!.desde, primeiroMes]
          .sort()
          .at(-1)!
        if (!acordo.indice)
          await passarA(acordo, desde, Math.round((acordo.precos.at(-1)!.centavos * sorte.inteiro(1030, 1080)) / 1000))
      }),

    /** Mais um posto, ou menos um, do mês que vem em diante. */
    postos: (acordo, dia) =>
      noEscritorio(dia, () => {
        const desde = [mesesDepois(dia.slice(0, 7), sorte.inteiro(0, 1)), acordo.precos.at(-1)!.desde].sort().at(-1)!
        return passarA(acordo, desde, Math.round((acordo.precos.at(-1)!.centavos * sorte.um([70, 85, 120, 140])) / 100))
      }),

    /** O cliente contesta a última fatura; depois fica tudo na mesma, ou abate-se uma parte. */
    contesta: (acordo, dia) =>
      noEscritorio(dia, async () => {
        const fatura = (await escritorio.faturasDe(acordo.id)).at(-1)
        if (!fatura) return
        const valor = sorte.inteiro(1, 9) * 100_00
        await escritorio.contestar(fatura.id, valor)
        noEscritorio(somarDias(dia, sorte.inteiro(1, 4)), async () => {
          const deAgora = (await escritorio.faturasDe(acordo.id)).find(({ id }) => id === fatura.id)
          if (!deAgora) return
          if (sorte.chance(0.6)) {
            await escritorio.abater(deAgora, valor, 'glosa')
            acordo.acertos.push({ mes: fatura.competencia!, centavos: -valor })
          }
          await escritorio.resolver(deAgora)
        })
      }),

    /** O cliente devolve a última fatura, e quer outra igual. */
    devolve: (acordo, dia) =>
      noEscritorio(dia, async () => {
        const { emitidas } = cobradoDe(acordo, await ler<Fatura>('faturas'))
        const fatura = emitidas
          .filter(uma => !uma.adicional)
          .sort(porCompetencia)
          .at(-1)
        if (fatura) await escritorio.cancelar(fatura)
      }),

    /** O cliente passa o contrato a outra empresa dele; às vezes só o diz depois de faturado. */
    passa: (acordo, dia) =>
      noEscritorio(dia, async () => {
        const desde = [mesesDepois(dia.slice(0, 7), sorte.inteiro(-1, 1)), acordo.clientes.at(-1)!.desde, primeiroMes]
          .sort()
          .at(-1)!
        const clienteId = await cadastrarCliente(`${acordo.nome} ${acordo.clientes.length + 1}`)
        acordo.clientes = [...acordo.clientes.filter(um => um.desde < desde), { desde, id: clienteId }]
        await obedecer(acordo, await escritorio.mudarContrato(acordo.id, { clienteId }, `${desde}-01`))
      }),

    /** Nas férias da escola ninguém trabalha: o contrato descansa um mês. */
    descansa: (acordo, dia) =>
      noEscritorio(dia, async () => {
        const mes = mesesDepois(dia.slice(0, 7), sorte.inteiro(0, 1))
        const emSeguida = acordo.descansa.some(um => um >= mesesDepois(mes, -1))
        if (acordo.medido || mes <= acordo.de.slice(0, 7) || acordo.ate || emSeguida) return
        acordo.descansa.push(mes)
        await obedecer(acordo, await escritorio.mudarContrato(acordo.id, { status: 'Suspenso' }, `${mes}-01`))
        const volta = `${mesesDepois(mes, 1)}-01`
        noEscritorio(volta, async () =>
          obedecer(acordo, await escritorio.mudarContrato(acordo.id, { status: 'Ativo' }, volta)),
        )
      }),

    /** Um cliente novo aceita a proposta, a começar noutro dia, e às vezes com um posto a menos. */
    compra: (_, dia) =>
      noEscritorio(dia, async () => {
        const nome = `Loja ${quantosClientes}`
        const clienteId = await cadastrarCliente(nome)
        const [aceito, de] = [sorte.inteiro(80, 300) * 100_00, somarDias(dia, sorte.inteiro(-4, 25))]
        const id = await escritorio.vender(clienteId, nome, aceito, de)
        const centavos = sorte.chance(0.5) ? aceito : Math.round(aceito * 0.6)
        const termos = { fiscalServicoId: 'vigilancia', enderecos: [ENDERECO], valorMensalCentavos: centavos }
        await escritorio.mudarContrato(id, termos)
        const desde = de.slice(0, 7)
        acordos.push({
          ...{
            id,
            nome,
            clientes: [{ desde, id: clienteId }],
            precos: [{ desde, centavos }],
            medido: false,
            de,
            ate: null,
          },
          ...{ retem: {}, indice: null, acertos: [], descansa: [], falhas: new Map() },
          postos: (await ler<Posto>('postos'))
            .filter(um => um.contratoId === id)
            .map(um => ({ id: um.id, nome: um.nome, modelo: '12x36', esperados: new Map(), feitos: new Map() })),
        })
      }),

    /** O cliente troca um posto por outro, e paga o mesmo: um fecha hoje, e o outro abre amanhã. */
    trocaDePosto: (acordo, dia) => {
      const [velho, amanha] = [sorte.um(acordo.postos.filter(um => !um.fecha)), somarDias(dia, 1)]
      if (!acordo.medido || acordo.de > dia) return
      marcar(amanha, '04:00', async () => {
        if (acordo.ate && acordo.ate < amanha) return
        await fecharPosto(velho, dia)
        await abrirPosto(acordo, amanha)
      })
    },

    /** O cliente fica com um posto a menos, ou a mais, e paga cada um pelos dias em que esteve aberto. */
    outroNumeroDePostos: (acordo, dia) => {
      const [mes, amanha] = [dia.slice(0, 7), somarDias(dia, 1)]
      const abertos = acordo.postos.filter(um => !um.fecha)
      if (!acordo.medido || acordo.de > `${mes}-01` || acordo.precos.at(-1)!.desde > mes) return
      const fecha = abertos.length > 1
      marcar(amanha, '04:00', () => (fecha ? fecharPosto(sorte.um(abertos), dia) : abrirPosto(acordo, amanha)))
      noEscritorio(amanha, async () => {
        const [preco, dias] = [precoNoMes(acordo, mes), diasDoMes(mes).length]
        const com = (parteDoMes: number) => Math.round(preco + ((fecha ? -1 : 1) * preco * parteDoMes) / abertos.length)
        mudarPreco(acordo, mes, com((dias - Number(dia.slice(8))) / dias))
        await passarA(acordo, mesesDepois(mes, 1), com(1))
      })
    },

    /** Um porteiro do posto medido vai-se embora; o seguinte chega dali a uns dias. */
    saiUmPorteiro: (acordo, dia) =>
      noEscritorio(dia, async () => {
        if (acordo.medido) await rua.trocar(sorte.um(acordo.postos), dia, somarDias(dia, sorte.inteiro(1, 9)))
      }),

    /** O serviço acaba neste mês; o escritório sabe-o antes, ou só depois de o faturar. */
    acaba: (acordo, dia) => {
      if (acordos.filter(({ ate }) => !ate).length < 3 || acordo.de > dia) return
      const fim = `${dia.slice(0, 7)}-${sorte.inteiro(11, 28)}`
      const sabe = [`${dia.slice(0, 7)}-10`, somarDias(fim, sorte.inteiro(-15, 25))].sort().at(-1)!
      acordo.ate = fim
      porSaber.add(acordo)
      noEscritorio(sabe, async () => {
        porSaber.delete(acordo)
        await escritorio.notificar(acordo.id, fim)
      })
      const confirma = async () => {
        await obedecer(acordo, await escritorio.encerrar(acordo.id))
        if (acordo.medido) await rua.esvaziar(acordo.postos, fim)
      }
      noEscritorio([sabe, somarDias(fim, 1)].sort().at(-1)!, confirma, '15:00')
    },
  }

  // ── o que se cobrou, contra o que se devia ──
  const jaDito = new Map<string, number>()
  async function conferir(mes: Mes) {
    const faturas = await ler<Fatura>('faturas')
    const meses = Array.from({ length: quantosMeses }, (_, n) => mesesDepois(primeiroMes, n)).filter(um => um <= mes)
    for (const acordo of acordos) {
      const { emitidas, cobrado } = cobradoDe(acordo, faturas)
      const devido = somaDe(meses, um => devidoNoMes(acordo, um))
      const [quem, aMais] = [`${acordo.nome} até ${mes}`, cobrado - escritorio.porAbaterDe(acordo.id) - devido]
      const [disse, eram] = [cobrado, devido].map(formatarCentavos)
      // O engano de um mês conta-se uma vez.
      const novo = aMais - (jaDito.get(acordo.id) ?? 0)
      jaDito.set(acordo.id, aMais)
      const certo = Math.abs(novo) <= (acordo.medido ? CENTAVO_DOS_POSTOS * meses.length : 0)
      balanco.anotar('valor cobrado', certo ? 'certas' : 'erradas', `${quem}: ${disse} e não ${eram}`, novo)
      const doMes = emitidas.filter(uma => uma.competencia === mes && !uma.adicional)
      const esperadas = diasDeServico(acordo, mes) ? 1 : 0
      balanco.anotar('uma vez só', doMes.length > esperadas ? 'erradas' : 'certas', quem)
      for (const uma of emitidas.filter(({ competencia }) => competencia === mes)) {
        const certo = uma.adicional || uma.clienteId === clienteNoMes(acordo, mes)
        balanco.anotar('a quem se cobra', certo ? 'certas' : 'erradas', `${quem}: ${uma.clienteId}`)
        const retido = retencaoDe(brutoDaFatura(uma), acordo.retem, uma.dataVencimento!)
        const reteve = uma.retencoes?.totalRetidoCentavos ?? 0
        balanco.anotar(
          'retenção',
          reteve === retido ? 'certas' : 'erradas',
          `${quem}: ${reteve} e não ${retido}`,
          reteve - retido,
        )
      }
    }
  }

  /** Cada cliente paga o que deve menos o que retém, pela lei do dia em que paga; metade atrasa-se alguns dias. */
  async function receber(dia: Dia) {
    for (const fatura of await ler<Fatura>('faturas')) {
      const acordo = acordos.find(({ id }) => id === fatura.contratoId)
      const atraso = Math.max(0, (Number(fatura.numero) % 14) - 7)
      const em = [somarDias(fatura.dataVencimento!, atraso), dia].sort()[0]!
      if (!acordo || fatura.status !== 'Emitida' || somarDias(fatura.dataVencimento!, atraso) > dia) continue
      const retido = retencaoDe(brutoDaFatura(fatura), acordo.retem, em)
      const pago = brutoDaFatura(fatura) - retido - creditoDaFatura(fatura)
      if (pago > 0) await escritorio.receber(fatura, em, pago)
      const depois = (await ler<Fatura>('faturas')).find(({ id }) => id === fatura.id)!
      const quem = `${acordo.nome} ${fatura.competencia} ${fatura.numero}: vencia a ${fatura.dataVencimento}, pagou a ${em}`
      balanco.anotar(
        'recebimentos',
        depois.status === 'Paga' ? 'certas' : 'erradas',
        `${quem} ${pago}, e ficou ${depois.status}`,
      )
    }
  }

  /** Cada fatura tem uma nota que vale, e só uma, com o que ela cobra e o que dela se recebe. */
  async function conferirNotas() {
    const notas = agruparPor(await ler<NotaFiscalServico>('notas_fiscais'), ({ faturaId }) => faturaId)
    for (const fatura of await ler<Fatura>('faturas')) {
      const emitida = faturaEmitidaOuPaga(fatura)
      const valem = (notas.get(fatura.id) ?? []).filter(({ situacao }) => situacao === 'autorizada')
      const liquido = brutoDaFatura(fatura) - (fatura.retencoes?.totalRetidoCentavos ?? 0)
      const certa =
        valem.length === Number(emitida) &&
        valem.every(
          ({ valores }) => valores.servicoCentavos === brutoDaFatura(fatura) && valores.liquidoCentavos === liquido,
        )
      const disse = valem.map(({ valores }) => `${valores.servicoCentavos} ${valores.liquidoCentavos}`).join(', ')
      const quem = `${fatura.descricao} ${fatura.clienteId} ${fatura.status} ${fatura.numero ?? ''}`
      balanco.anotar(
        'notas fiscais',
        certa ? 'certas' : 'erradas',
        `${quem}: ${brutoDaFatura(fatura)} ${liquido}, e a nota ${disse}`,
      )
    }
  }

  // ── o que cada cliente deixa ──
  const gastos: { acordo: Acordo; mes: Mes; centavos: number }[] = []
  /** Material de cada posto, uma conta repartida por três, e o aluguel do escritório, que não é de nenhum. */
  async function pagarContas(mes: Mes) {
    const abertos = acordos.filter(acordo => diasDeServico(acordo, mes) && !porSaber.has(acordo))
    const conta = (valorCentavos: number, campos: EscritaDeDespesa['campos']) => ({
      ...{ op: 'criar' as const, id: novoId() },
      campos: { ...campos, empresaId: 'e', valorCentavos, dataCompetencia: `${mes}-20`, dataVencimento: `${mes}-28` },
    })
    const valor = () => sorte.inteiro(100, 900) * 100 + sorte.inteiro(0, 99)
    const gastar = (acordo: Acordo) => {
      gastos.push({ acordo, mes, centavos: valor() })
      return { postoId: acordo.postos[0]!.id, centavos: gastos.at(-1)!.centavos }
    }
    const doPosto = abertos
      .map(gastar)
      .map(({ postoId, centavos }) => conta(centavos, { descricao: 'Material', categoriaId: 'cus-material', postoId }))
    const rateio = abertos
      .slice(0, 3)
      .map(gastar)
      .map(parte => ({ ...parte, categoriaId: 'cus-uniforme', centroCustoId: null }))
    const repartida = conta(
      somaDe(rateio, um => um.centavos),
      { descricao: 'Uniformes', rateio },
    )
    const aluguel = conta(valor(), { descricao: 'Aluguel', categoriaId: 'des-aluguel' })
    const { recusas } = await despesaGravar({
      operacoes: [...doPosto, aluguel, ...(rateio.length > 1 ? [repartida] : [])],
    })
    if (recusas[0]) throw new Error(recusas[0].erro)
  }

  /** O que custou cada um é de quem o teve nos seus postos. */
  async function pagarAFolha(mes: Mes) {
    const custos = await escritorio.pagarAFolha(mes, `${mesesDepois(mes, 1)}-05`)
    for (const { acordo, quem } of rua.quemEsteve(acordos, mes))
      gastos.push({ acordo, mes, centavos: custos.get(quem)! })
  }

  async function conferirMargens(de: Mes, ate: Mes, comReceita: boolean) {
    const listas = {
      faturas: await ler<Fatura>('faturas'),
      despesas: await ler<Despesa>('despesas'),
      postos: await ler<Posto>('postos'),
    }
    const { linhas } = margemClientes({ ...listas, contratos: await ler<Contrato>('contratos'), de, ate })
    for (const acordo of acordos) {
      const dele = linhas.filter(({ clienteId }) => acordo.clientes.some(({ id }) => id === clienteId))
      const gastou = somaDe(gastos, um => (um.acordo === acordo && um.mes >= de && um.mes <= ate ? um.centavos : 0))
      const custo = somaDe(dele, um => um.custoDiretoCentavos)
      const quem = `${acordo.nome} ${de} a ${ate}`
      balanco.anotar(
        'margem: custo',
        custo === gastou ? 'certas' : 'erradas',
        `${quem}: ${custo} e não ${gastou}`,
        custo - gastou,
      )
      if (!comReceita) continue
      const receita = somaDe(dele, um => um.receitaCentavos)
      const faturado = somaDe(cobradoDe(acordo, listas.faturas).emitidas, brutoDaFatura)
      balanco.anotar(
        'margem: receita',
        receita === faturado ? 'certas' : 'erradas',
        `${quem}: ${receita} e não ${faturado}`,
      )
    }
  }

  /** O fiscal do cliente dá os pontos. O supervisor sabe quem esteve em cada posto, mas só confere o que a apuração manda conferir. */
  function conferirMedicao(medicao: Medicao, avisos: readonly string[]): Medicao {
    const { contratoId, competencia: mes } = medicao
    const acordo = acordos.find(({ id }) => id === contratoId)!
    const quem = `${acordo.nome} ${mes}`
    const pontosObtidos = acordo.falhas.get(mes) ?? sorte.um([0, 0, 5, 12, 30])
    acordo.falhas.set(mes, pontosObtidos)
    const indicadores = [{ id: 'asseio', nome: 'Uniforme e postura', pontosMaximos: 40, pontosObtidos }]
    if (!avisos.length) return { ...medicao, indicadores }
    balanco.anotar('medições', 'abertas', `${quem}: ${avisos.join(' · ')}`)
    // Do mês em que acabou, quem mede ainda não o sabe.
    const aindaDura = porSaber.has(acordo) && acordo.ate!.slice(0, 7) <= mes
    const partes = partesDosPostos(aindaDura ? { ...acordo, ate: null } : acordo, mes)
    const escreveOValor = avisos.some(aviso => aviso.endsWith('confira os turnos e o valor deste posto'))
    const postos = medicao.postos.map(um => {
      const { posto, cheio } = partes.find(({ posto }) => posto.id === um.postoId)!
      const turnosPrevistos = aindaDura ? um.turnosPrevistos : (posto.esperados.get(mes) ?? 0)
      const valorMensalCentavos = escreveOValor ? cheio : um.valorMensalCentavos
      return { ...um, valorMensalCentavos, turnosPrevistos, turnosCobertos: posto.feitos.get(mes) ?? 0 }
    })
    const descobertos = (deles: typeof postos) => somaDe(deles, um => um.turnosPrevistos - um.turnosCobertos)
    const porContar = avisos.map(aviso => /^(\d+) turnos? descontados? /.exec(aviso)?.[1])
    const aMais = descobertos(medicao.postos) - descobertos(postos)
    if (!aindaDura && porContar.every(Boolean) && somaDe(porContar, Number) !== aMais)
      balanco.anotar('medições', 'erradas', `${quem}: faltava contar ${aMais}, e diz ${avisos.join(' · ')}`)
    return { ...medicao, indicadores, postos }
  }

  /** Tudo o que se faz do dia 1º do mês seguinte em diante. */
  function faturar(mes: Mes) {
    const seguinte = mesesDepois(mes, 1)
    for (const dia of diasDoMes(mes)) {
      marcar(dia, '00:00', () => casa.rotina('postosDoContrato'))
      marcar(dia, '05:00', async () => rua.viver(acordos, dia))
      marcar(dia, '23:30', rua.chegarem)
    }
    marcar(`${seguinte}-01`, '06:00', () => casa.rotina('faturarOMes'))
    noEscritorio(`${seguinte}-03`, async () => {
      for (const acordo of acordos)
        if (acordo.medido && diasDeServico(acordo, mes)) await escritorio.medir(acordo.id, mes, conferirMedicao)
    })
    for (const dia of diasDoMes(seguinte))
      if (diaDaSemana(dia) === 1 || dia.endsWith('-03'))
        noEscritorio(
          dia,
          async () => {
            await escritorio.corrigirMedicoes(conferirMedicao)
            const porAcertar = new Map<Acordo, string>()
            const ficaram = await escritorio.emitir((item, porque) => {
              const vivido = acordos.find(({ id }) => id === item.contratoId)!
              const acordo = porSaber.has(vivido) ? { ...vivido, ate: null } : vivido
              // A diferença pode já se ter cobrado à parte.
              if (/foi CANCELADA/.test(porque)) porAcertar.set(vivido, porque)
              if (/costuma ser faturado por MEDIÇÃO/.test(porque)) return false
              if (acordo !== vivido && acordo.medido) return true
              const certa = Math.abs(item.brutoCentavos - valorDoMes(acordo, item.competencia)) <= CENTAVO_DOS_POSTOS
              const eDevido = `${item.brutoCentavos} e não ${valorDoMes(acordo, item.competencia)}`
              const quem = `${acordo.nome} ${item.competencia}`
              if (certa) balanco.anotar('conferidas sem precisar', 'abertas', `${quem}: ${porque}`)
              else balanco.anotar('triagem', 'abertas', `${quem}: ${eDevido}, ${porque}`)
              return certa
            })
            for (const [acordo, porque] of porAcertar) await acertarComOCliente(acordo, porque)
            await escritorio.emitirNotas()
            for (const { texto, item } of ficaram) balanco.anotar('emissão', 'abertas', `${item.descricao}: ${texto}`)
          },
          '17:00',
        )
    noEscritorio(`${mes}-20`, () => pagarContas(mes), '16:00')
    noEscritorio(`${seguinte}-04`, () => pagarAFolha(mes), '10:00')
    for (const dia of diasDoMes(seguinte)) if (diaDaSemana(dia) === 5) marcar(dia, '11:00', () => receber(dia))
    marcar(diasDoMes(seguinte).at(-1)!, '20:00', async () => {
      await conferir(mes)
      await conferirMargens(mes, mes, false)
      await escritorio.fecharOMes(mes)
      if (seguinte !== ultimoDia.slice(0, 7)) return
      await conferirMargens(primeiroMes, seguinte, true)
      await conferirNotas()
    })
  }

  /** O índice de um mês sai a 12 do seguinte. */
  const porReajustar = new Map<Acordo, { mes: Mes; milionesimos: number }>()
  function publicarOIndice(mes: Mes) {
    marcar(`${mes}-12`, '09:00', async () => {
      ipca[mesesDepois(mes, -1)] ??= sorte.inteiro(5, 90) / 100
      await gravar('config/indices', { series: { IPCA: { ...ipca } } })
      const fator = Array.from({ length: 12 }, (_, n) => 1 + ipca[mesesDepois(mes, n - 12)]! / 100).reduce(
        (a, b) => a * b,
      )
      for (const acordo of acordos)
        if (acordo.indice && acordo.de.slice(5, 7) === mes.slice(5) && acordo.de < `${mes}-01`)
          porReajustar.set(acordo, { mes, milionesimos: Math.round(fator * 1e6) })
    })
    // Nem todos os meses alguém se lembra de olhar para os contratos.
    if (sorte.chance(0.7))
      noEscritorio(`${mes}-13`, async () => {
        for (const [acordo, { mes: desde, milionesimos }] of porReajustar) {
          if (acordo.descansa.includes(mes)) continue
          porReajustar.delete(acordo)
          // A quem já se despediu ninguém o pede.
          if (!acordo.ate || acordo.ate >= `${mes}-13` || porSaber.has(acordo)) reajustar(acordo, desde, milionesimos)
        }
        for (const { contratoId, frases } of await escritorio.reajustar({ series: { IPCA: ipca } }))
          await obedecer(acordos.find(({ id }) => id === contratoId)!, frases)
      })
  }

  await rua.abrirReserva(inteira ? 6 : 2, COMECA)
  const quantos = inteira ? 12 : 4
  for (let i = 0; i < quantos; i++)
    await contratar(i, i % 3 === 1, sorte.um(['2025-12-01', '2026-03-15', '2026-11-10']))
  for (let n = 0; n <= quantosMeses; n++) {
    const mes = mesesDepois(primeiroMes, n)
    if (n < quantosMeses) faturar(mes)
    publicarOIndice(mes)
    marcar(`${mes}-04`, '08:00', async () => {
      for (const acordo of acordos)
        if (!acordo.ate && sorte.chance(0.4))
          ACONTECE[sorte.um(Object.keys(ACONTECE))]!(acordo, `${mes}-${sorte.inteiro(10, 20)}`)
    })
  }
  for (let agora = ''; ; ) {
    agenda.sort((a, b) => a.quando.localeCompare(b.quando))
    const proximo = agenda.shift()
    if (!proximo || proximo.quando > `${ultimoDia} 23:59`) break
    // O que vem à mesma hora não põe o relógio para trás.
    if (proximo.quando !== agora) await saltarPara(casa, proximo.quando.slice(0, 10), proximo.quando.slice(11))
    agora = proximo.quando
    await proximo.fazer()
  }
}

simular({ nome: 'clientes', comeca: COMECA, viver })
