/*
 * Builds sample presentation letters, 150 of them, spread over the two years that end on the day
 * received in hoje. It reads the collections it needs from acervo and indexes them by id, so that
 * a posting can be joined to its post, client, person and company. Each draft goes through
 * validarCarta, and the retrato that comes back becomes the body of the stored letter. The counter
 * goes last, holding the highest number of the series.
 */
import type { Cliente, Empresa, Funcionario } from '@/cadastro/tipos'
import { somarDias } from '@/data/calendario/dias'
import { horaPassada } from '@/data/demonstracao/horaPassada'
import { type DocumentoDeExemplo, documento, type ParteDaDemonstracao } from '@/data/demonstracao/partes'
import { QUEM_ENTRA } from '@/data/demonstracao/quemEntra'
import { criarSorteio } from '@/data/demonstracao/sorteio'
import { mapaPorId } from '@/data/empresa/mapaPorId'
import type { Lotacao, Posto } from '@/escalas/tipos'
import { enderecoEmUmaLinha } from './cartas/enderecoEmUmaLinha'
import { motivosDaCarta } from './cartas/motivosDaCarta'
import { validarCarta } from './cartas/validarCarta'
import type { CartaDeApresentacao, ContadorDasCartas } from './tipos'

const QUANTAS = 150
const DIAS = 730
const PRIMEIRA = 4600
const RH = { uid: QUEM_ENTRA.rh.uid, nome: QUEM_ENTRA.rh.nome }

/** Um livro de dois anos: quase todas valem, algumas foram canceladas e muitas já foram ao cliente. */
export const parte: ParteDaDemonstracao = {
  depoisDe: ['cadastro', 'escalas'],
  gerar(hoje, acervo) {
    const postos = mapaPorId(acervo<Posto>('postos'))
    const clientes = mapaPorId(acervo<Cliente>('clientes'))
    const empresas = mapaPorId(acervo<Empresa>('empresas'))
    const pessoas = mapaPorId(acervo<Funcionario>('funcionarios'))
    // Postings whose post or person is not in the collections are dropped here, and that is what
    // lets the two lookups marked with "!" below hold.
    const lotacoes = acervo<Lotacao>('escalas').filter(
      ({ postoId, funcionarioId }) => postos.has(postoId) && pessoas.has(funcionarioId),
    )
    // Without postings nothing is produced, not even the counter.
    if (!lotacoes.length) return []
    const cartas = Array.from({ length: QUANTAS }, (_, i): DocumentoDeExemplo[] => {
      const numero = PRIMEIRA + i
      // The key carries the letter number, so each letter draws from a sorteio of its own.
      const sorteio = criarSorteio(`carta-${numero}`)
      const lotacao = sorteio.um(lotacoes)
      const posto = postos.get(lotacao.postoId)!
      const cliente = clientes.get(posto.clienteId)
      const funcionario = pessoas.get(lotacao.funcionarioId)!
      // Dates rise with the numbers: i = 0 falls 725 days before hoje (149 × 730 / 150, rounded),
      // and i = 149 falls on hoje itself.
      const data = somarDias(hoje, -Math.round(((QUANTAS - 1 - i) * DIAS) / QUANTAS))
      const { id: motivo } = sorteio.um(motivosDaCarta)
      const { retrato } = validarCarta(
        {
          data,
          local: posto.endereco?.municipio ?? '',
          motivo,
          motivoOutro: 'Vistoria do cliente',
          inicio: somarDias(data, 1),
          fim: motivo === 'efetivo' ? '' : somarDias(data, sorteio.inteiro(2, 30)),
          horario: `${lotacao.horaEntrada || '07:00'} às ${lotacao.horaSaida || '19:00'}`,
          escala: lotacao.tipoJornada ?? '',
          observacao: sorteio.chance(0.3) ? 'Apresentar-se na portaria principal, ao encarregado do turno.' : '',
          destinatario: {
            nome: cliente?.nome ?? posto.nome,
            posto: posto.nome,
            endereco: enderecoEmUmaLinha(posto.endereco),
            aosCuidados: '',
          },
          mascararCpf: true,
        },
        { funcionario, posto, cliente, empresa: empresas.get(funcionario.empresaId ?? '') },
      )
      // A letter that gave no retrato becomes an empty list, which flat() removes below; its
      // number stays unused.
      if (!retrato) return []
      // Minutes start at 10 so that they have two digits, as the ISO format needs.
      const emitidaEmISO = horaPassada(`${data}T13:${sorteio.inteiro(10, 59)}:00.000Z`)
      const carta: CartaDeApresentacao = {
        ...retrato,
        id: String(numero),
        numero,
        emitidaEmISO,
        emitidaPor: RH,
        situacao: 'emitida',
        ...(sorteio.chance(0.4) && {
          envioAoCliente: { ok: true, em: emitidaEmISO, paraMascarado: 'rh***@cliente.example', porNome: RH.nome },
        }),
      }
      // Spread after carta, so its situacao replaces 'emitida'.
      const cancelada = {
        situacao: 'cancelada' as const,
        canceladaEmISO: emitidaEmISO,
        canceladaPor: RH,
        motivoCancelamento: 'A pessoa foi para outro posto.',
      }
      // Cancels i = 9, 23, 37 and so on up to 149, which makes eleven candidates, the first
      // numbered 4609.
      return [documento('cartas_apresentacao', i % 14 === 9 ? { ...carta, ...cancelada } : carta)]
    })
    // 4600 + 150 - 1 = 4749, the last number of the series, even if some letter was left out.
    const contador: ContadorDasCartas = { id: 'atual', ultimo: PRIMEIRA + QUANTAS - 1 }
    return [...cartas.flat(), documento('cartas_apresentacao_numeracao', contador)]
  },
}
