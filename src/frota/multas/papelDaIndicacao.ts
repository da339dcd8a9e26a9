/*
 * Builds the printable paper in which the company names the driver of a fine. The fine, vehicle,
 * licence, company and use come in already loaded, and one Papel comes out, its body a single HTML
 * string of joined sections. Missing data does not stop the paper: it becomes a dash, or a line to
 * fill in by hand. The use decides whether the paper carries a table as proof of possession or a
 * note asking for one to be attached.
 */
import { dataHoraBr, diaBr } from '@/data/calendario/textos'
import { assinaturasDoPapel, destaquesDoPapel, notaDoPapel, secaoDoPapel, tabelaDoPapel } from '@/data/papel/blocos'
import type { Papel } from '@/data/papel/documentoLayout'
import { escaparHtml } from '@/data/papel/html'
import type { MarcaDoPapel } from '@/data/papel/layouts'
import { formatarCentavos } from '@/data/texto/dinheiro'
import { formatarCnpj } from '@/data/texto/documento'
import type { CnhDoCondutor, MultaDeTransito, UsoDoVeiculo, Veiculo } from '../tipos'
import { valorDaNic } from './multa'

const TRACO = '—'
/**
 * Underscores leave room for handwriting: the short line for the licence number, the long one for
 * the name.
 */
const LINHA_CURTA = '_'.repeat(16)
const LINHA = '_'.repeat(40)

/**
 * Keys become the headings and values the cells, so the columns follow the order in which the
 * object is written. The row goes to tabelaDoPapel as finished HTML, which is why each value is
 * escaped here: callers pass plain text, since text already escaped would be escaped twice.
 */
const tabelaDeUmaLinha = (celulas: Record<string, string>): string =>
  tabelaDoPapel(
    Object.keys(celulas).map(cabecalho => ({ cabecalho })),
    [
      `<tr>${Object.values(celulas)
        .map(texto => `<td>${escaparHtml(texto)}</td>`)
        .join('')}</tr>`,
    ],
  )

const paragrafo = (texto: string): string => `<p>${escaparHtml(texto)}</p>`

function comprovanteDaPosse(uso: UsoDoVeiculo | null): string {
  // Covers both no use at all and a use without a withdrawal. Past this point the withdrawal
  // exists, but the return may still be missing, and the table then says the car is still out.
  if (!uso?.retirada)
    return notaDoPapel(
      'A indicação foi feita sem um uso registrado no sistema que cubra a hora da infração: anexe o comprovante da posse (escala, ordem de serviço, relatório de rota).',
      'atencao',
    )
  const { retirada, devolucao } = uso
  return (
    tabelaDeUmaLinha({
      Retirou: dataHoraBr(retirada.em),
      Devolveu: devolucao ? dataHoraBr(devolucao.em) : 'ainda com o veículo',
      Quem: retirada.motoristaNome || TRACO,
      Registro: `vistoria ${retirada.id}${devolucao ? ` / ${devolucao.id}` : ''}`,
    }) +
    notaDoPapel(
      'Retirada e devolução registradas com vistoria, hora do sistema e assinatura de quem retirou — o termo de cada uma fica no sistema e pode ser impresso.',
    )
  )
}

/**
 * The fields that may be null each have a fallback on the paper. The use is printed as proof
 * without being compared with the hour of the infraction, so the caller must pass null when it
 * does not cover that hour.
 */
export interface PedidoDaIndicacao {
  multa: MultaDeTransito
  veiculo: Pick<Veiculo, 'placa' | 'marca' | 'modelo' | 'documentacao'> | null
  cnh: CnhDoCondutor | null
  empresa: { nome: string; cnpj?: string } | null
  /** O uso em que se achou o condutor, se prova que tinha o carro na hora. */
  uso: UsoDoVeiculo | null
  marca: MarcaDoPapel
  emitidoEm: string
}

export function papelDaIndicacao({ multa, veiculo, cnh, empresa, uso, marca, emitidoEm }: PedidoDaIndicacao): Papel {
  const { auto, valorCentavos, pontos, prazoIndicacao, condutor } = multa
  // `||` also skips an empty plate, and the one written on the fine takes its place.
  const placa = veiculo?.placa || multa.placa
  // The driver chosen on the fine comes before the name on the licence. With neither, the empty
  // name turns into a blank line in the table and in the declaration.
  const nome = condutor?.nome || cnh?.nome || ''
  const { renavam, chassi } = veiculo?.documentacao ?? { renavam: '', chassi: '' }
  // Null when there is no value to work from, and the closing warning about the new fine is then
  // left out.
  const nic = valorDaNic(valorCentavos)
  // Amount and points are compared with null and not tested for truth, so a zero would be printed
  // as a value and not as missing data.
  return {
    relatorio: 'frota-indicacao-condutor',
    titulo: 'Indicação de condutor',
    identificacao: `${placa} · auto ${auto || TRACO}`,
    tituloJanela: `Indicação de condutor ${placa}`,
    densidade: 'compacta',
    marca,
    emitidoEm,
    corpo: [
      destaquesDoPapel([
        { rotulo: 'Auto de infração', valor: auto || TRACO, apoio: multa.orgao },
        { rotulo: 'Infração em', valor: dataHoraBr(multa.infracaoEm), apoio: multa.local },
        {
          rotulo: 'Valor',
          valor: valorCentavos === null ? TRACO : formatarCentavos(valorCentavos),
          apoio: pontos === null ? '' : `${pontos} pontos`,
        },
        { rotulo: 'Indicar até', valor: diaBr(prazoIndicacao) || TRACO, apoio: 'a data impressa na notificação' },
      ]),
      secaoDoPapel(
        'O veículo',
        tabelaDeUmaLinha({
          Placa: placa || TRACO,
          Veículo: [veiculo?.marca, veiculo?.modelo].filter(Boolean).join(' ') || TRACO,
          Renavam: renavam || TRACO,
          Chassi: chassi || TRACO,
        }),
      ),
      secaoDoPapel('A infração', paragrafo(multa.enquadramento || 'Enquadramento conforme a notificação.')),
      secaoDoPapel(
        'O proprietário que indica',
        tabelaDeUmaLinha({
          Empresa: empresa?.nome || TRACO,
          CNPJ: empresa?.cnpj ? formatarCnpj(empresa.cnpj) : TRACO,
        }),
      ),
      secaoDoPapel(
        'O condutor indicado',
        tabelaDeUmaLinha({
          Nome: nome || LINHA,
          'CNH (registro)': cnh?.numero || LINHA_CURTA,
          Categoria: cnh?.categorias || '____',
          Validade: diaBr(cnh?.validade) || '__/__/____',
        }),
      ),
      secaoDoPapel('Comprovante da posse no momento da infração', comprovanteDaPosse(uso)),
      secaoDoPapel(
        'Declaração',
        paragrafo(
          `Declaro que eu, ${nome || LINHA}, conduzia o veículo de placa ${placa} na data e hora da infração acima e assumo a responsabilidade pela pontuação, nos termos do art. 257 do Código de Trânsito Brasileiro.`,
        ),
      ),
      assinaturasDoPapel([
        {
          nome: nome || 'Condutor',
          detalhes: [cnh?.numero && `CNH ${cnh.numero}`],
          rotuloVazio: 'Assinatura do condutor',
          dicaVazio: [nome || 'Condutor', cnh?.numero && `CNH ${cnh.numero}`].filter(Boolean).join(' · '),
        },
        {
          nome: empresa?.nome || 'Representante da empresa',
          cargo: 'representante legal',
          rotuloVazio: 'Assinatura do representante',
          dicaVazio: `${empresa?.nome || 'Representante da empresa'} · representante legal`,
        },
      ]),
      nic === null
        ? ''
        : notaDoPapel(
            `Sem a indicação até ${diaBr(prazoIndicacao)}, a pessoa jurídica recebe nova multa de duas vezes o valor (${formatarCentavos(nic)}) — CTB art. 257 §8º.`,
            'atencao',
          ),
    ].join(''),
    rodape:
      'O formulário oficial é o do órgão autuador; este papel reúne os dados e o comprovante da posse para anexar.',
  }
}

/**
 * Keeps unaccented letters, digits, underscores and hyphens of the auto number, so that slashes
 * and spaces stay out of the file name: 'AB 12/3' gives 'AB123'. If nothing is left, 'sn' fills
 * the place.
 */
export const nomeDoArquivoDaIndicacao = (placa: string, auto: string): string =>
  `indicacao-${placa}-auto-${auto.replace(/[^\w-]/g, '') || 'sn'}.pdf`
