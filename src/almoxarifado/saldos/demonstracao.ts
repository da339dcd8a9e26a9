/*
 * Builds a year of warehouse records for the demonstration data, ending at the given hoje. gerar
 * gathers posts, clients, staff and assignments into one Cenario and hands it to contarUmAno,
 * acabarOToner, requisicoes and contagens, in that order. They share one Livro whose balances move
 * with each posting, so later steps issue, reserve and count what earlier ones left. At the end
 * gerar groups the book's documents by holder and returns everything as one flat list.
 */
import { quemSeMostra } from '@/cadastro/demonstracao/primeiros'
import { postoAtivo } from '@/cadastro/organizacao/situacaoDoPosto'
import type { Cliente, Funcionario } from '@/cadastro/tipos'
import { ehFreelancer } from '@/cadastro/vinculo'
import { type Dia, somarDias } from '@/data/calendario/dias'
import { type Acervo, documento, type ParteDaDemonstracao } from '@/data/demonstracao/partes'
import { QUEM_ENTRA } from '@/data/demonstracao/quemEntra'
import { criarSorteio, type Sorteio } from '@/data/demonstracao/sorteio'
import { agruparPor } from '@/data/empresa/agruparPor'
import { mapaPorId } from '@/data/empresa/mapaPorId'
import { lotacaoAtivaPorPessoa } from '@/escalas/jornada/lotacao'
import type { Lotacao, Posto } from '@/escalas/tipos'
import type {
  ContagemDoAlmoxarifado,
  DestinoDoAlmoxarifado,
  ItemDoAlmoxarifado,
  LinhaParaGravar,
  LocalDoAlmoxarifado,
  RequisicaoDoAlmoxarifado,
  TamanhosDaPessoa,
} from '../tiposDoMaterial'
import { comAsDiferencas, linhasParaContar } from './contagem'
import { comAsAprovadas } from './decidirRequisicao'
import { GRADES_DE_EXEMPLO, type ItemDeExemplo, itensDeExemplo } from './demonstracao/itens'
import { Livro, naHora } from './demonstracao/livro'
import { pessoaComoDestino, postoComoDestino } from './destinos'
import { localCentralDoAlmoxarifado } from './locais'
import { type QuemTem, quemTem } from './posse'
import { montarPosse } from './posseGuardada'
import { moverRequisicao, reservarOQueFalta } from './requisicao'
import { saldoNoLocalETamanho } from './saldo'

const SEMANAS = 52
/**
 * Months are blocks of 4 weeks counted from 0: 52 / 4 - 1 gives 12, so the year has 13 of them.
 */
const ULTIMO_MES = SEMANAS / 4 - 1
const { operacoes, rh, supervisor, admin } = QUEM_ENTRA
const CENTRAL = localCentralDoAlmoxarifado.id

const LOCAIS: LocalDoAlmoxarifado[] = [
  { id: 'almox-barra', nome: 'Base Barra', tipo: 'almoxarifado', ativo: true },
  { id: 'almox-centro', nome: 'Base Centro', tipo: 'almoxarifado', ativo: true },
]

/**
 * An item without sizes yields a single null, so callers loop the same way over both kinds and
 * never divide by a length of zero.
 */
const tamanhosDe = ({ grade = [] }: ItemDoAlmoxarifado): (string | null)[] => (grade.length ? grade : [null])

function tamanhosDaPessoa({ id }: Funcionario): TamanhosDaPessoa {
  // Seeded with the person's id, apart from the scenario's own generator, so the sizes take no
  // draws from that one.
  const sorteio = criarSorteio(`tamanhos-${id}`)
  const tamanhos = Object.entries(GRADES_DE_EXEMPLO).map(([campo, grade]) => [campo, sorteio.um(grade)])
  return { id, ...Object.fromEntries(tamanhos) }
}

interface Cenario {
  hoje: Dia
  livro: Livro
  materiais: readonly ItemDeExemplo[]
  /**
   * requisicoes takes positions 2 and 5, so at least six people are needed; vestir and emprestar
   * wrap round the list.
   */
  pessoas: readonly { destino: DestinoDoAlmoxarifado; tamanhos: TamanhosDaPessoa }[]
  /** Quem está no alto das listas não tem equipamento por trocar. */
  emDia: ReadonlySet<string>
  /**
   * requisicoes picks by position up to 4, so at least five posts are needed.
   */
  postos: readonly DestinoDoAlmoxarifado[]
  /** Os que a empresa limpa. */
  postosComLimpeza: readonly DestinoDoAlmoxarifado[]
  /**
   * Shared by vestir, emprestar and abastecerPostos: an extra draw in one of them changes what
   * later calls get.
   */
  sorteio: Sorteio
}

const ACESSORIOS = ['Boné com a marca da empresa', 'Crachá com cordão', 'Gravata', 'Capa de chuva com faixa refletiva']

/** Uma compra por fornecedor, com tudo o que lhe cabe repor. */
function comprar({ livro, materiais }: Cenario, dia: Dia, primeira: boolean): void {
  const porFornecedor = agruparPor(materiais, ({ item }) => item.fornecedorId)
  for (const [fornecedorId, dele] of porFornecedor) {
    const linhas = dele.flatMap(({ item, custoCentavos, soUmaVez }): LinhaParaGravar[] =>
      tamanhosDe(item).flatMap((tamanho): LinhaParaGravar[] => {
        const { saldo } = saldoNoLocalETamanho(livro.saldos.get(item.id), CENTRAL, tamanho)
        // minimo covers all sizes, so this goes back to the figure for one: Camisa de manga curta
        // has 50 over 5 sizes, which is 10.
        const porTamanho = (item.minimo ?? 0) / tamanhosDe(item).length
        // One-time items enter with the first purchase alone. The others wait until the balance is
        // down to 1.5 times the minimum: with 10, a balance of 16 is left as it is and 15 is
        // restocked.
        if (soUmaVez ? !primeira : saldo > porTamanho * 1.5) return []
        // Later purchases cost 4% more, rounded to whole cents: 4890 gives 5085.6, so 5086.
        const custoUnitarioCentavos = Math.round(custoCentavos * (primeira ? 1 : 1.04))
        // Restocks up to three times the minimum: 12 in stock with a minimum of 10 asks for 18.
        return [
          {
            itemId: item.id,
            tamanho,
            quantidade: soUmaVez ?? Math.ceil(porTamanho * 3 - saldo),
            custoUnitarioCentavos,
          },
        ]
      }),
    )
    // A supplier with nothing to restock gets no document, so no empty purchase uses up a number.
    if (!linhas.length) continue
    const { fornecedorNome = null } = dele[0]!.item
    const notaFiscal = criarSorteio(`${fornecedorId}${dia}`).digitos(6)
    livro.lancar({ tipo: 'entrada', dia, por: operacoes, fornecedorId, fornecedorNome, notaFiscal, linhas })
  }
}

/** O uniforme e os EPIs de quem chega ou troca, no tamanho de cada um. */
function vestir({ livro, materiais, pessoas, emDia, sorteio }: Cenario, dia: Dia, ordem: number): void {
  // Steps of 7 spread deliveries over the list: with 10 people the order is 0, 7, 4, 1 and so on.
  // A list length divisible by 7 would reach just one person in seven.
  const { destino, tamanhos } = pessoas[(ordem * 7) % pessoas.length]!
  const itens = materiais.map(({ item }) => item).filter(({ ativo }) => ativo)
  // The name must match an active item exactly, or find gives undefined and linha throws on
  // reading its id.
  const porNome = (nome: string) => itens.find(item => item.nome === nome)!
  const linha = ({ id: itemId }: ItemDoAlmoxarifado, quantidade: number, tamanho?: string): LinhaParaGravar => ({
    itemId,
    tamanho: tamanho ?? null,
    quantidade,
  })
  const semGrade = itens.filter(({ categoria, grade }) => categoria === 'epi' && !grade?.length)
  // People in emDia get ear protectors, which have no vidaUtilDias, instead of equipment that
  // does. For the others it can be overdue: safety glasses last 330 days, so a pair handed out 364
  // days ago ran out 34 days ago.
  const peca = (equipamento: ItemDoAlmoxarifado) =>
    emDia.has(tamanhos.id) && equipamento.epi?.vidaUtilDias ? porNome('Protetor auricular de espuma') : equipamento
  // Remainders of ordem vary the documents. With 10, operacoes issues it, it is signed, and it
  // holds a short-sleeved shirt, Calça social, boots because 10 is even, and ACESSORIOS[2], the
  // tie. The reason is drawn before the piece of equipment, so swapping them changes both.
  livro.lancar({
    tipo: 'saida',
    dia,
    minutos: 20 + ordem,
    por: ordem % 3 ? operacoes : rh,
    destino,
    assinada: ordem % 9 !== 0,
    motivo: sorteio.um(['admissao', 'desgaste', 'desgaste', 'tamanho']),
    linhas: [
      linha(porNome(ordem % 4 ? 'Camisa de manga curta' : 'Camisa de manga longa'), 2, tamanhos.camisa),
      linha(porNome(ordem % 5 ? 'Calça tática' : 'Calça social'), 1, tamanhos.calca),
      ordem % 2
        ? linha(porNome('Luva nitrílica'), 2, tamanhos.luva)
        : linha(porNome('Bota de segurança'), 1, tamanhos.calcado),
      linha(peca(sorteio.um(semGrade)), 1),
      linha(porNome(ACESSORIOS[ordem % ACESSORIOS.length]!), 1),
    ],
  })
}

/** O que se emprestou nesta semana devia ter voltado há dias. */
const POR_VOLTAR = SEMANAS - 5

/** Vai emprestado e, menos uma vez, volta no prazo. */
function emprestar({ hoje, livro, materiais, pessoas, sorteio }: Cenario, dia: Dia, ordem: number): () => void {
  // Leaving out the one-time Megafone gives 11 items, lent in turn.
  const emprestados = materiais.filter(({ item, soUmaVez }) => item.natureza === 'emprestimo' && !soUmaVez)
  const { item } = emprestados[ordem % emprestados.length]!
  const { destino } = pessoas[(ordem * 11 + 3) % pessoas.length]!
  const linhas = [{ itemId: item.id, tamanho: null, quantidade: 1 }]
  livro.lancar({ tipo: 'saida', dia, minutos: 200, por: operacoes, destino, assinada: true, motivo: 'uso', linhas })
  const volta = somarDias(dia, sorteio.inteiro(3, 9))
  return () => {
    // The loan of week 47 stays out: it was made 34 days ago, and 47 % 11 picks the metal
    // detector, due after 30 days, so it is 4 days late. A return falling today or later is not
    // written either, which can happen to the last loan, made 6 days ago.
    if (ordem === POR_VOLTAR || volta >= hoje) return
    const estado = ordem % 10 === 1 ? 'danificado' : 'bom'
    const devolvidas = linhas.map(linha => ({ ...linha, estado }) as const)
    livro.lancar({ tipo: 'devolucao', dia: volta, minutos: 500, por: operacoes, destino, linhas: devolvidas })
  }
}

/** A limpeza do mês. */
function abastecerPostos({ livro, materiais, postosComLimpeza, sorteio }: Cenario, dia: Dia, mes: number): void {
  const consumo = materiais.filter(({ item }) => item.categoria === 'limpeza' || item.categoria === 'descartavel')
  // In month 12 the first post also gets this sign, 28 days before hoje; with 30 days to return
  // it, it is due in 2.
  const cavalete = materiais.find(({ item }) => item.nome.startsWith('Cavalete'))!.item.id
  const naPrateleira = (itemId: string) => saldoNoLocalETamanho(livro.saldos.get(itemId), CENTRAL, null).saldo
  for (const [i, destino] of postosComLimpeza.entries()) {
    // The five draws can repeat, hence the Set. All lines are built before lancar posts them, so a
    // repeated item would be checked twice against the same balance and could take more than there
    // is.
    const escolhidos = new Set(Array.from({ length: 5 }, () => sorteio.um(consumo).item.id))
    livro.lancar({
      tipo: 'saida',
      dia,
      minutos: 60 + i * 12,
      por: operacoes,
      destino,
      motivo: 'uso',
      linhas: [
        ...[...escolhidos].flatMap(itemId => {
          // Capped by the shelf: a draw of 20 with 8 left gives 8, and with none left the line is
          // dropped.
          const quantidade = Math.min(sorteio.inteiro(6, 24), naPrateleira(itemId))
          return quantidade > 0 ? { itemId, tamanho: null, quantidade } : []
        }),
        ...(i === 0 && mes === ULTIMO_MES ? [{ itemId: cavalete, tamanho: null, quantidade: 1 }] : []),
      ],
    })
  }
}

function mudancasDoMes({ livro, materiais }: Cenario, dia: Dia, mes: number): void {
  // None of these eight is a one-time item, so right after comprar the central store holds enough
  // of each for the 3 moved. Month 0 moves positions 0, 3 and 6, month 1 moves 1, 4 and 7, month 2
  // moves 2 and 5.
  const deConsumo = materiais.filter(({ item }) => item.categoria === 'limpeza').slice(0, 8)
  livro.lancar({
    tipo: 'transferencia',
    dia,
    minutos: 300,
    por: operacoes,
    localDestinoId: LOCAIS[mes % LOCAIS.length]!.id,
    linhas: deConsumo
      .filter((_, i) => i % 3 === mes % 3)
      .map(({ item }) => ({ itemId: item.id, tamanho: null, quantidade: 3 })),
  })
  // Losses fall in months 0, 3, 6, 9 and 12, so the reasons come in list order and month 12 is
  // back at dano.
  if (mes % 3) return
  const motivo = ['dano', 'vencimento', 'extravio', 'furto'][(mes / 3) % 4]!
  const perdida = deConsumo[mes % deConsumo.length]!.item.id
  livro.lancar({
    tipo: 'perda',
    dia,
    minutos: 320,
    por: admin,
    motivo,
    linhas: [{ itemId: perdida, tamanho: null, quantidade: 1 }],
  })
}

function contarUmAno(cenario: Cenario): void {
  const { hoje, livro } = cenario
  const devolucoes: (() => void)[] = []
  for (let semana = 0; semana < SEMANAS; semana++) {
    // Week 0 starts 364 days before hoje and week 51 starts 7 days before, so the deliveries up to
    // three days later are still in the past.
    const dia = somarDias(hoje, -7 * (SEMANAS - semana))
    // splice(0) empties the list as it hands over the returns, so none is posted twice, and they
    // are in the book before comprar reads the balances.
    for (const devolver of devolucoes.splice(0)) devolver()
    const mes = Math.floor(semana / 4)
    if (semana % 4 === 0) {
      comprar(cenario, dia, semana === 0)
      mudancasDoMes(cenario, dia, mes)
      // Por último: os postos levam o que houver.
      abastecerPostos(cenario, dia, mes)
    }
    for (let i = 0; i < 4; i++) vestir(cenario, somarDias(dia, i), semana * 4 + i)
    devolucoes.push(emprestar(cenario, somarDias(dia, 1), semana))
  }
  // The last week's loan has no following turn of the loop to close it.
  for (const devolver of devolucoes) devolver()
  // This is the last supply of month 12, so at least one post with cleaning must exist.
  // acabarOToner also issues to a post and has to run afterwards, or its document would be the one
  // reversed.
  const enganada = livro.documentos.findLast(({ tipo, destino }) => tipo === 'saida' && destino?.tipo === 'posto')!
  livro.estornar(enganada, somarDias(hoje, -3), operacoes, 'Era para outro posto.')
}

/** O último saiu, e ainda não se comprou outro. */
function acabarOToner({ hoje, livro, materiais, postos }: Cenario): void {
  const { id: itemId } = materiais.find(({ item }) => item.nome === 'Toner da impressora')!.item
  // Toner was bought once, 3 units, and no earlier step issues it, so all 3 leave and the balance
  // ends at zero.
  const { saldo: quantidade } = saldoNoLocalETamanho(livro.saldos.get(itemId), CENTRAL, null)
  const linhas = [{ itemId, tamanho: null, quantidade }]
  livro.lancar({
    tipo: 'saida',
    dia: somarDias(hoje, -6),
    por: operacoes,
    destino: postos[0]!,
    motivo: 'uso',
    linhas,
  })
}

const QUEM_DECIDIU = { uid: rh.uid, nome: rh.nome }

function requisicoes({ hoje, livro, materiais, postos, pessoas }: Cenario): RequisicaoDoAlmoxarifado[] {
  const estados = ['cancelada', 'recusada', 'atendida', 'parcial', 'aprovada', 'aguardando'] as const
  // Items with sizes are left out because the request lines carry a null tamanho, and one-time
  // items because they may have run out, as the toner has.
  const pedidos = materiais.filter(
    ({ item, soUmaVez }) => item.natureza !== 'emprestimo' && !item.grade?.length && item.ativo && !soUmaVez,
  )
  return estados.map((estado, i): RequisicaoDoAlmoxarifado => {
    // Position 0 is 24 days old and position 5 is 4 days old. The approved one, position 4, was
    // asked for 8 days ago and needed 3 days later, so it is 5 days late.
    const dia = somarDias(hoje, -4 * (estados.length - i))
    const numero = String(i + 1).padStart(5, '0')
    const pedida: RequisicaoDoAlmoxarifado = {
      id: `requisicao-${numero}`,
      numero: `REQ-${numero}`,
      estado: 'aguardando',
      quando: naHora(dia, 45),
      localId: CENTRAL,
      destino: i % 3 === 2 ? pessoas[i]!.destino : postos[i]!,
      motivo: 'uso',
      prioridade: i === 5 ? 'urgente' : 'normal',
      precisaEm: somarDias(dia, i === 4 ? 3 : 12),
      observacao: i === 5 ? 'Evento no fim de semana.' : null,
      solicitante: { uid: supervisor.uid, nome: supervisor.nome },
      linhas: [0, 1].map(qual => {
        // Position 2 asks for 4 of item 10 and 6 of item 13; the step of 3 keeps the two lines on
        // different items.
        const { id, nome, unidade } = pedidos[(i * 5 + qual * 3) % pedidos.length]!.item
        return { itemId: id, nome, unidade: unidade ?? 'un', tamanho: null, quantidade: 4 + qual * 2 }
      }),
    }
    // Waiting, cancelled and refused requests return before the reservation below, so they leave
    // the balances alone.
    if (estado === 'aguardando') return pedida
    const em = naHora(somarDias(dia, 1))
    if (estado === 'cancelada')
      return { ...pedida, estado, cancelada: { ...pedida.solicitante!, em, motivo: 'O posto mudou de cliente.' } }
    const decisao = { ...QUEM_DECIDIU, em, observacao: null }
    if (estado === 'recusada')
      return { ...pedida, estado, decisao: { ...decisao, observacao: 'O posto recebeu o mesmo na semana passada.' } }

    const linhas = comAsAprovadas(pedida.linhas)
    // Reserved before the early return, so the request that stays approved keeps its reservation;
    // the next two steps issue goods for the others.
    reservarOQueFalta(livro.saldos, pedida, linhas, 1)
    const aprovada = { ...pedida, decisao, linhas, estado: 'aprovada' } as const
    if (estado === 'aprovada') return aprovada
    // parcial issues the first of its two lines, atendida both.
    const saida = livro.lancar({
      tipo: 'saida',
      dia: somarDias(dia, 2),
      por: operacoes,
      destino: pedida.destino,
      motivo: 'requisicao',
      requisicaoId: pedida.id,
      linhas: linhas.slice(0, estado === 'parcial' ? 1 : 2),
    })
    return { ...aprovada, ...moverRequisicao(livro.saldos, aprovada, saida.linhas, 1), documentoIds: [saida.id] }
  })
}

function contagens({ hoje, livro, materiais }: Cenario): ContagemDoAlmoxarifado[] {
  const itens = materiais.map(({ item }) => item)
  // The lines come from the balances at the moment of the call, not from those at dia, so its
  // place among the postings matters.
  const abrir = (i: number, dia: Dia, escopo: string, categoria: string): ContagemDoAlmoxarifado => ({
    id: `contagem-${i}`,
    numero: `INV-${String(i).padStart(5, '0')}`,
    estado: 'aberta',
    quando: naHora(dia),
    localId: CENTRAL,
    escopo,
    abertaPor: { uid: admin.uid, nome: admin.nome },
    linhas: linhasParaContar(
      itens.filter(item => item.categoria === categoria),
      livro.saldos,
      CENTRAL,
    ),
  })
  // Fills in the first quantas lines: 100 exceeds the 14 cleaning and 6 disposable items, while 9
  // leaves the EPI count under way.
  const contar = (contagem: ContagemDoAlmoxarifado, quantas: number): ContagemDoAlmoxarifado => ({
    ...contagem,
    contaram: [{ uid: operacoes.uid, nome: operacoes.nome }],
    linhas: contagem.linhas.map((linha, i) => {
      if (i >= quantas) return linha
      const { saldo } = saldoNoLocalETamanho(livro.saldos.get(linha.itemId), CENTRAL, linha.tamanho)
      // In each run of five lines the third is 1 short and the fifth 2 over, but never below zero.
      // quando is set for 8 o'clock, so swapping T08 for T09 dates the count an hour later; a
      // different starting hour in naHora would leave the swap without a match.
      return {
        ...linha,
        contado: Math.max(saldo + [0, 0, -1, 0, 2][i % 5]!, 0),
        contadoEm: contagem.quando.replace('T08', 'T09'),
        porUid: operacoes.uid,
        porNome: operacoes.nome,
      }
    }),
  })

  const cancelada = { ...abrir(1, somarDias(hoje, -5), 'Escritório', 'escritorio'), estado: 'cancelada' } as const
  const contada = contar(abrir(2, somarDias(hoje, -2), 'Limpeza', 'limpeza'), 100)
  // Worked out before lancar, because posting the adjustment moves the balances the count is
  // compared with.
  const linhas = comAsDiferencas(contada, livro.saldos, [])
  const ajuste = livro.lancar({
    tipo: 'ajuste',
    dia: somarDias(hoje, -2),
    minutos: 180,
    por: admin,
    motivo: 'contagem',
    observacao: `Contagem ${contada.numero}`,
    linhas: linhas.flatMap(({ itemId, tamanho, delta }) => (delta ? { itemId, tamanho, quantidade: delta } : [])),
  })
  const concluida: ContagemDoAlmoxarifado = {
    ...contada,
    linhas,
    estado: 'concluida',
    ajustes: [{ id: ajuste.id, numero: ajuste.numero }],
    concluida: { em: ajuste.quando, porNome: admin.nome },
  }
  // Counted but still awaiting approval, so no adjustment is posted for it.
  const naFila = contar(abrir(3, somarDias(hoje, -1), 'Descartáveis', 'descartavel'), 100)
  const aguardandoAprovacao = { uid: operacoes.uid, porNome: operacoes.nome, em: naHora(somarDias(hoje, -1), 150) }
  return [
    cancelada,
    concluida,
    { ...naFila, aguardandoAprovacao },
    contar(abrir(4, somarDias(hoje, -1), 'EPI', 'epi'), 9),
  ]
}

function gerar(hoje: Dia, acervo: Acervo) {
  const materiais = itensDeExemplo(hoje)
  const postos = acervo<Posto>('postos').filter(postoAtivo)
  const clientes = mapaPorId(acervo<Cliente>('clientes'))
  const postoDe = mapaPorId(postos)
  const destinoDe = (posto: Posto) => postoComoDestino(posto, clientes.get(posto.clienteId))
  const lotacoes = lotacaoAtivaPorPessoa(acervo<Lotacao>('escalas'))
  // The later lotacoes.get(pessoa.id)! relies on this filter: whoever passes has an assignment to
  // an active post.
  const vestidas = acervo<Funcionario>('funcionarios').filter(
    pessoa => pessoa.status === 'Ativo' && !ehFreelancer(pessoa) && postoDe.has(lotacoes.get(pessoa.id)?.postoId ?? ''),
  )
  // Kept in the order of vestidas, since pessoas pairs the two by index.
  const tamanhos = vestidas.map(tamanhosDaPessoa)
  const livro = new Livro(mapaPorId(materiais.map(({ item }) => item)), LOCAIS)
  const cenario: Cenario = {
    hoje,
    livro,
    materiais,
    pessoas: vestidas.map((pessoa, i) => ({
      destino: pessoaComoDestino(pessoa, postoDe.get(lotacoes.get(pessoa.id)!.postoId)),
      tamanhos: tamanhos[i]!,
    })),
    emDia: quemSeMostra(acervo<Funcionario>('funcionarios'), hoje),
    postos: postos.map(destinoDe),
    postosComLimpeza: postos
      .filter(({ previstos }) => previstos?.some(({ funcao }) => funcao.startsWith('Auxiliar')))
      .map(destinoDe),
    sorteio: criarSorteio('almoxarifado'),
  }
  contarUmAno(cenario)
  acabarOToner(cenario)
  const pedidas = requisicoes(cenario)
  const contadas = contagens(cenario)

  const donos = new Map<string, QuemTem>()
  // Documents without a holder fall under the empty key, which is never put in donos, so that
  // group is not used below.
  const porDono = agruparPor(livro.documentos, ({ destino }) => {
    const dono = quemTem(destino)
    const chave = dono ? `${dono.tipo}|${dono.id}` : ''
    if (dono) donos.set(chave, dono)
    return chave
  })
  // The last number taken in each series. The counts serve because numbering starts at 1 without
  // gaps: four counts end at INV-00004, so INV is 4.
  const ultimos = { MAT: livro.documentos.length, REQ: pedidas.length, INV: contadas.length }
  return [
    ...materiais.map(({ item }) => documento('almox_itens', item)),
    ...LOCAIS.map(local => documento('almox_locais', local)),
    ...tamanhos.map(um => documento('almox_pessoas', um)),
    ...livro.documentos.map(um => documento('almox_documentos', um)),
    ...livro.movimentos.map(um => documento('almox_movimentos', um)),
    ...livro.assinaturas.map(uma => documento('almox_assinaturas', uma)),
    ...pedidas.map(uma => documento('almox_requisicoes', uma)),
    ...contadas.map(uma => documento('almox_contagens', uma)),
    ...[...livro.saldos.values()].map(um => documento('almox_saldos', um)),
    ...[...donos].flatMap(([chave, dono]) => {
      const posse = montarPosse(porDono.get(chave)!, dono, hoje)
      return posse ? documento('almox_posses', posse) : []
    }),
    ...Object.entries(ultimos).map(([id, ultimo]) => documento('almox_numeros', { id, ultimo })),
  ]
}

/**
 * gerar reads posts, clients, staff and assignments from acervo, so they must already be there
 * when it runs.
 */
export const parte: ParteDaDemonstracao = {
  depoisDe: ['cadastro', 'escalas', 'escalas/postos', 'financeiro/fornecedores'],
  gerar,
}
