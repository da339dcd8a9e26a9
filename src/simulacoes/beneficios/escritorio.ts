import { gravarPartes } from '@/cadastro/ficha/salvarFicha'
import { gravarParametros, type ParametrosDoDp } from '@/cadastro/parametros'
import type { Funcionario } from '@/cadastro/tipos'
import type { Dia } from '@/data/calendario/dias'
import { cpfDeExemplo } from '@/data/demonstracao/numeros'
import type { Sorteio } from '@/data/demonstracao/sorteio'
import { type AcaoDaEscalaZerada, lancarEscalaZerada } from '@/escalas/zerar/lancarEscalaZerada'
import { idDoPeriodo } from '@/escalas/zerar/planoDeZerar'
import { comOPassadoDasTarifas, comOPassadoDosPerfis } from '@/folha/parametros/tela/desdeQuandoValem'
import { lerFicha, trocarSoODia } from '../escalaEPonto'
import type { Ato, Casa } from '../salarios/escritorio'
import type { Afastamento, Combinado } from './mundo'
import { PARTE_DA_REFEICAO } from './verdade'

/* Quem escreve nas fichas e nos "Parâmetros DP" o que cada um combinou. */

const PERFIL = 'padrao'
const TARIFA = 'onibus'
const TREM = 'trem'
/** O que a operadora dos cartões cobra, em percentagem. */
export const TAXA = 3

export async function abrirBeneficios(casa: Casa, sorte: Sorteio, { passagem, refeicao, trem, pessoas }: Combinado) {
  const { banco, raiz } = casa
  await casa.gravar('config/dp', {
    compras: { adminPreparaEAprovaBeneficio: true },
    perfis: [
      { id: PERFIL, nome: 'Padrão', vrValorDiaCentavos: refeicao[0]!.valor, vrCoparticipacaoPct: PARTE_DA_REFEICAO },
    ],
    taxasDasOperadorasVT: ['jae', 'riocard'].map(sistema => ({
      ...{ id: sistema, sistema, desde: '2020-01-01', pct: TAXA, condicao: '', fonte: '' },
    })),
    tarifasVT: [
      { id: TARIFA, nome: 'Ônibus', modo: 'onibus', sistema: 'jae', valorCentavos: passagem[0]!.valor },
      { id: TREM, nome: 'Trem', modo: 'trem', sistema: 'riocard', valorCentavos: trem[0]!.valor },
    ],
  })

  /** A aba Benefícios. */
  async function mudarFicha(id: string, mudanca: Partial<Funcionario>, desde?: Dia) {
    const aoAbrir = await lerFicha(casa, id)
    const valeTransporte = { ...aoAbrir.valeTransporte, ...mudanca.valeTransporte }
    const ficha = { ...mudanca, valeTransporte }
    const { falhas } = await gravarPartes({
      ...{ id, aoAbrir, ficha, desde: desde ? { beneficios: desde } : {}, lotacao: null, foto: null },
    })
    if (falhas.length) throw new Error(`${id}: ${JSON.stringify(falhas)}`)
  }
  const rota = (viagensDia: number, id: string) => ({
    trechos: [
      { id: 't', descricao: 'Ônibus', modo: 'onibus' as const, tarifaId: TARIFA, tarifaCentavos: 0, viagensDia },
      ...(pessoas.get(id)!.trem
        ? [{ id: 'r', descricao: 'Trem', modo: 'trem' as const, tarifaId: TREM, tarifaCentavos: 0, viagensDia: 2 }]
        : []),
    ],
  })
  const cartao = (numero: string, id: string) => ({
    cartoes: [
      ...(numero ? [{ id: 'c', operadora: 'jae' as const, numero }] : []),
      ...(pessoas.get(id)!.trem
        ? [{ id: 'd', operadora: 'riocard' as const, numero: `77${id.replace(/\D/g, '')}001122` }]
        : []),
    ],
  })

  const darVales = (id: string, desde?: Dia) => {
    const vales = {
      ...{ cpf: cpfDeExemplo(sorte), dataNasc: '1990-01-01' },
      ...{ usaVT: pessoas.get(id)!.querVale[0]!.valor, usaVR: true, usaVA: false, perfilBeneficioId: PERFIL },
      valeTransporte: {
        ...rota(pessoas.get(id)!.viagens[0]!.valor, id),
        ...cartao(pessoas.get(id)!.cartao[0]!.valor, id),
      },
    } as Partial<Funcionario>
    return mudarFicha(id, vales, desde)
  }

  /** "Parâmetros DP", com a resposta a "Desde quando valem?". */
  async function mudarValor(campo: 'passagem' | 'refeicao' | 'trem', valor: number, desde: Dia) {
    const guardados = (await banco.ler<ParametrosDoDp>(`${raiz}/config/dp`))!
    const perfis = guardados.perfis.map(perfil => ({ ...perfil, vrValorDiaCentavos: valor }))
    const tarifasVT = guardados.tarifasVT!.map(tarifa =>
      tarifa.id === (campo === 'trem' ? TREM : TARIFA) ? { ...tarifa, valorCentavos: valor } : tarifa,
    )
    const mudanca =
      campo !== 'refeicao'
        ? { tarifasVT: comOPassadoDasTarifas(guardados, { ...guardados, tarifasVT }, desde) }
        : { perfis: comOPassadoDosPerfis(guardados, { ...guardados, perfis }, desde) }
    await gravarParametros({ ...mudanca, valeDesde: desde }, guardados)
  }

  /** "Zerar a escala", sem data de volta; e, quando a pessoa volta, o último dia. */
  function afastar(id: string, { de, ate, sabe, sabeDaVolta }: Afastamento): Ato[] {
    const sim = () => Promise.resolve(true)
    const pedido = { inicio: de, motivo: 'inss-doenca' }
    const zerar: AcaoDaEscalaZerada = { acao: 'zerar', loteId: id, funcionarioIds: [id], pedido }
    return [
      { dia: sabe, fazer: () => lancarEscalaZerada(zerar, sim) },
      {
        dia: sabeDaVolta,
        fazer: () => lancarEscalaZerada({ acao: 'encerrar', periodoId: idDoPeriodo(id, id), fim: ate }, sim),
      },
    ]
  }

  const atos: Ato[] = [
    ...Object.entries({ passagem, refeicao, trem }).flatMap(([campo, fatos]) =>
      fatos.slice(1).map(({ desde, sabe, valor }) => ({
        dia: sabe,
        fazer: () => mudarValor(campo as 'passagem' | 'refeicao' | 'trem', valor, desde),
      })),
    ),
    ...[...pessoas].flatMap(([id, { viagens, querVale, cartao: cartoes, trocas, afastamento }]) => [
      ...(afastamento ? afastar(id, afastamento) : []),
      ...querVale.slice(1).map(({ desde, sabe, valor }) => ({
        dia: sabe,
        fazer: () => mudarFicha(id, { usaVT: valor }, desde),
      })),
      ...viagens.slice(1).map(({ desde, sabe, valor }) => ({
        dia: sabe,
        fazer: () => mudarFicha(id, { valeTransporte: rota(valor, id) } as Partial<Funcionario>, desde),
      })),
      ...cartoes.slice(1).map(({ sabe, valor }) => ({
        dia: sabe,
        fazer: () => mudarFicha(id, { valeTransporte: cartao(valor, id) } as Partial<Funcionario>),
      })),
      ...trocas.map(troca => ({ dia: troca.sabe, fazer: () => trocarSoODia(casa, id, troca) })),
    ]),
  ]
  return { atos, darVales }
}
