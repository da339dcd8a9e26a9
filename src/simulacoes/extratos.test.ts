import { type Dia, somarDias } from '@/data/calendario/dias'
import { ehDiaUtil } from '@/data/calendario/diasUteis'
import type { Sorteio } from '@/data/demonstracao/sorteio'
import { agruparPor } from '@/data/empresa/agruparPor'
import type { Despesa } from '@/data/lancamentos/despesa'
import { formatarCentavos } from '@/data/texto/dinheiro'
import { servicoDeConciliacao as servico } from '@/financeiro/conciliacao/casar/servicoDeConciliacao'
import { estaFeita } from '@/financeiro/conciliacao/linhas/tipos'
import { abrirConciliacao } from './conciliacao'
import { MUNDO, type Numeracao } from './mundos'
import { saltarPara, simular, type Vida } from './paraTestes'

/*
 * O mesmo extrato baixado muitas vezes, com dias repetidos e outros identificadores, também a meio do dia. Cada movimento tem de virar
 * uma despesa, e só uma. Vive-se só com um MUNDO, que diz como o banco os numera.
 */
interface Movimento {
  data: Dia
  hora: number
  valorCentavos: number
  memo: string
  uuid: string
}

const COMECA = '2026-03-02'
const MEIO_DO_DIA = 13

const NUMERAR: Record<Numeracao, (um: Movimento, em: { ordem: number; resta: number; noDia: number }) => string> = {
  uuid: ({ uuid }) => uuid,
  mudaTexto: ({ uuid }) => uuid,
  desde1: (_, { ordem }) => `N${ordem}`,
  doFim: (_, { resta }) => `N${resta}`,
  porDia: ({ data }, { noDia }) => `${data.replaceAll('-', '')}${noDia}`,
  inventa: ({ uuid }, { ordem }) => `X${ordem}${uuid}${Date.now()}`,
  documento: ({ memo, uuid }) => (/PIX|TARIFA/.test(memo) ? '000000' : uuid.slice(0, 7)),
}

function movimentar(sorte: Sorteio): Movimento[] {
  const dias = Array.from({ length: 45 }, (_, n) => somarDias(COMECA, n)).filter(dia => ehDiaUtil(dia))
  return dias.flatMap(data => {
    const doDia = Array.from({ length: sorte.inteiro(0, 7) }, () => {
      const [memo, valores] = sorte.um<[string, number[]]>([
        ['TARIFA PIX PGTO', [1_50, 1_50, 3_20]],
        ['TARIFA PIX PGTO', [1_50, 1_50, 3_20]],
        ['PIX ENVIADO', [150_00, 160_00, 180_00]],
        ['PIX ENVIADO MARIA SILVA', [150_00, 160_00]],
        ['PIX ENVIADO JOAO LIMA', [150_00, 160_00]],
        ['COMPRA CARTAO DEB AUTO POSTO', [100_00, 150_00, 200_00]],
        ['PEDAGIO SEM PARAR', [12_40, 12_40, 9_80]],
        ['PAGTO BOLETO', [sorte.inteiro(90_00, 3000_00)]],
      ])
      const uuid = `U${sorte.digitos(16)}`
      return { data, hora: sorte.inteiro(8, 18), valorCentavos: -sorte.um(valores), memo, uuid }
    })
    return doDia.sort((a, b) => a.hora - b.hora)
  })
}

/** Há bancos que no próprio dia só escrevem o começo do texto. */
const textoEm = ({ data, memo }: Movimento, dia: Dia) =>
  MUNDO === 'mudaTexto' && data === dia ? memo.split(' ').slice(0, 2).join(' ') : memo

const noArquivo = (quais: readonly Movimento[], dia: Dia) =>
  quais.map((um, i) => {
    const noDia = quais.slice(0, i + 1).filter(({ data }) => data === um.data).length
    const fitid = NUMERAR[MUNDO as Numeracao](um, { ordem: i + 1, resta: quais.length - i, noDia })
    return { fitid, data: um.data, valorCentavos: um.valorCentavos, memo: textoEm(um, dia) }
  })

const chave = (data: Dia, centavos: number) => `${data} ${formatarCentavos(Math.abs(centavos))}`

async function viver({ casa, sorte, balanco }: Vida) {
  const { gravar, ler } = casa
  const { importar, verTela } = abrirConciliacao(casa)
  await gravar('empresas/e', { nome: 'Guarda Serviços Ltda', cnpj: '11222333000181', ativo: true })
  await gravar('contas_financeiras/banco', { apelido: 'Movimento', empresaId: 'e', tipo: 'corrente', ativo: true })

  async function trabalhar(parte: number) {
    const tela = await verTela('banco')
    for (const linha of tela?.linhas ?? []) {
      if (estaFeita(linha) || linha.alerta || !sorte.chance(parte)) continue
      const dados = { colecao: 'despesas' as const, categoriaId: 'des-outras', empresaId: 'e' }
      await servico.criarTitulo({ linha: tela!.alvo(linha), dados, mesmoAssim: true })
    }
    await casa.servidor.gatilhos.esperar()
  }

  const movimentos = movimentar(sorte)
  const fim = somarDias(movimentos.at(-1)!.data, 5)
  for (let dia = somarDias(COMECA, 3); dia < fim; dia = somarDias(dia, sorte.inteiro(1, 6))) {
    await saltarPara(casa, dia, `${MEIO_DO_DIA}:00`)
    const de = sorte.um([somarDias(dia, -7), somarDias(dia, -15), somarDias(dia, -30), `${dia.slice(0, 7)}-01`])
    const jaFoi = ({ data, hora }: Movimento) => data < dia || (data === dia && hora < MEIO_DO_DIA)
    const quais = movimentos.filter(um => um.data >= de && jaFoi(um))
    if (quais[0]) await importar('banco', noArquivo(quais, dia), { de, ate: dia })
    await trabalhar(0.6)
  }
  await saltarPara(casa, fim, '09:00')
  await importar('banco', noArquivo(movimentos, fim), { de: COMECA, ate: somarDias(fim, -1) })
  await trabalhar(1)

  const despesas = (await ler<Despesa>('despesas')).filter(({ status }) => status !== 'Cancelada')
  const criadas = agruparPor(despesas, um => chave(um.dataPagamento!, um.valorCentavos))
  const porFazer = ((await verTela('banco'))?.linhas ?? []).filter(linha => !estaFeita(linha))
  const abertas = agruparPor(porFazer, um => chave(um.data, um.valorCentavos))
  const deviam = agruparPor(movimentos, um => chave(um.data, um.valorCentavos))
  for (const qual of new Set([...deviam.keys(), ...criadas.keys()])) {
    const [devia, ha, aberta] = [deviam, criadas, abertas].map(de => de.get(qual)?.length ?? 0) as [
      number,
      number,
      number,
    ]
    const oQue = `${qual}: ${devia} movimentos, ${ha} despesas, ${aberta} por fazer`
    for (let i = 0; i < Math.min(devia, ha); i++) balanco.anotar('movimento', 'certas')
    for (let i = devia; i < ha; i++) balanco.anotar('duas vezes', 'erradas', oQue)
    for (let i = ha; i < devia; i++) balanco.anotar('em falta', i - ha < aberta ? 'abertas' : 'erradas', oQue)
    if (ha >= devia && aberta) balanco.anotar('pergunta a mais', 'abertas', oQue)
  }
}

simular({ nome: 'extratos', comeca: COMECA, viver, mundos: Object.keys(NUMERAR) as Numeracao[], semComum: true })
