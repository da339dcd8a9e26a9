/*
 * Generates the demonstration's maintenance records and the summary each active car keeps of its
 * own. It goes through the same builders as real use, so the sample follows their rules for status
 * and limits. Dates are counted back from the given day, and the car summaries are computed last,
 * from the finished list of records.
 */
import { type Dia, somarDias } from '@/data/calendario/dias'
import { paraISO } from '@/data/calendario/fuso'
import { documento, type ParteDaDemonstracao } from '@/data/demonstracao/partes'
import { QUEM_ENTRA } from '@/data/demonstracao/quemEntra'
import { agruparPor } from '@/data/empresa/agruparPor'
import { estadoDoVeiculo } from '../regras/frota'
import { lerVeiculo } from '../regras/veiculo'
import type { ManutencaoFrota, Veiculo } from '../tipos'
import {
  avisoEmBranco,
  type CategoriaDaManutencao,
  conclusaoDaManutencao,
  montarAvisoDeDefeito,
  montarManutencao,
  normalizarManutencao,
  resumoNoCarro,
} from './manutencao'

const QUEM_CUIDA = { uid: QUEM_ENTRA.operacoes.uid, nome: QUEM_ENTRA.operacoes.nome }
const QUEM_AVISA = { uid: QUEM_ENTRA.supervisor.uid, nome: QUEM_ENTRA.supervisor.nome }

type Servico = [categoria: CategoriaDaManutencao, servico: string, centavos: number | null, preventiva: boolean]
/**
 * Amounts are in cents, so 280_00 is 280.00. The null leaves one finished service without a known
 * cost.
 */
const FEITOS: readonly Servico[] = [
  ['oleo', 'Troca de óleo e filtro', 280_00, true],
  ['freios', 'Pastilhas e discos dianteiros', 740_00, false],
  ['pneus', 'Dois pneus novos e alinhamento', 1_180_00, false],
  ['revisao', 'Revisão dos 40.000 km', 960_00, true],
  ['eletrica', 'Bateria nova', 520_00, false],
  ['suspensao', 'Amortecedores traseiros', null, false],
]

const asDez = (dia: Dia) => paraISO(`${dia}T10:00`)

function concluida(veiculo: Veiculo, [categoria, servico, custoCentavos, preventiva]: Servico, dia: Dia) {
  const conclusao = { servico, custoCentavos, kmSaida: null, oficina: 'Oficina do Porto' }
  const form = { veiculoId: veiculo.id, placa: veiculo.placa, categoria, descricao: '', km: null, preventiva }
  // The record is built as open and the completion is spread over it, replacing the status.
  // Passing jaConcluida as true would put the completion at the entry time, while here it falls
  // one day later.
  return {
    ...montarManutencao({ ...form, ...conclusao, em: asDez(dia), jaConcluida: false }, QUEM_CUIDA, asDez(dia)),
    ...conclusaoDaManutencao(conclusao, QUEM_CUIDA, asDez(somarDias(dia, 1))),
  }
}

/**
 * With podeRodar false the builder opens the maintenance and the car is held; with true it stays a
 * notice.
 */
const aviso = (veiculo: Veiculo, categoria: CategoriaDaManutencao, descricao: string, podeRodar: boolean, em: string) =>
  montarAvisoDeDefeito({ ...avisoEmBranco(veiculo), categoria, descricao, podeRodar }, QUEM_AVISA, em)

/** Serviços feitos, dois defeitos que deixam rodar e dois carros parados. */
export const parte: ParteDaDemonstracao = {
  depoisDe: ['frota'],
  gerar(hoje, acervo) {
    const ativos = acervo('veiculos')
      .map(dados => lerVeiculo(dados, dados.id))
      .filter(({ situacao }) => situacao === 'ativo')
    // Only available cars are picked for defects, so a car already in another state is not given a
    // conflicting one.
    const livres = ativos.filter(veiculo => estadoDoVeiculo(veiculo).estado === 'disponivel')
    // With fewer than four free cars the last names are undefined. Two cars, for instance, fill
    // parado and naOficina; the && guards below then yield undefined, which the filter removes.
    const [parado, naOficina, comBarulho, comLuz] = livres.slice(-4)
    const ontem = asDez(somarDias(hoje, -1))
    // Every second car gets one finished service: i = 0 takes the first, 10 days ago, and i = 2
    // the second, 14 days ago. At i = 12 the list starts again, since 6 % 6 is 0.
    const registros = [
      ...ativos.flatMap((veiculo, i) =>
        i % 2 ? [] : [concluida(veiculo, FEITOS[(i / 2) % FEITOS.length]!, somarDias(hoje, -10 - i * 2))],
      ),
      parado && aviso(parado, 'freios', 'O pedal do freio vai até o fundo', false, ontem),
      naOficina && {
        ...montarManutencao(
          {
            veiculoId: naOficina.id,
            placa: naOficina.placa,
            categoria: 'motor',
            em: ontem,
            km: naOficina.kmAtual,
            descricao: 'Superaquecendo na subida',
            preventiva: false,
            jaConcluida: false,
            servico: '',
            custoCentavos: null,
            kmSaida: null,
            oficina: 'Oficina do Porto',
          },
          QUEM_CUIDA,
          ontem,
        ),
      },
      comBarulho && aviso(comBarulho, 'suspensao', 'Barulho na roda dianteira ao virar', true, ontem),
      comLuz && aviso(comLuz, 'luzes', 'Luz de freio esquerda queimada', true, ontem),
    ]
      .filter(registro => registro !== undefined)
      .map((dados, i) => normalizarManutencao(dados, `manutencao-${i}`))
    const porCarro = agruparPor<ManutencaoFrota, string>(registros, ({ veiculoId }) => veiculoId)
    // Cars without records also get a summary, with zero counts, because a missing group is read
    // as an empty list.
    const resumos = ativos.map(({ id }) => {
      const com = (status: ManutencaoFrota['status']) =>
        (porCarro.get(id) ?? []).filter(manutencao => manutencao.status === status)
      return documento('veiculos', { id, manutencao: resumoNoCarro(com('aberta'), com('aviso')) })
    })
    return [...registros.map(registro => documento('frota_manutencoes', registro)), ...resumos]
  },
}
