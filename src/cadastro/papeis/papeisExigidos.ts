import type { Dia } from '@/data/calendario/dias'
import { fimDoContratoAnterior } from '../readmissao'
import { estaDesligada, morreu, nuncaEntrou } from '../situacaoDaPessoa'
import type { Funcionario } from '../tipos'
import { ehVigilante } from '../validades'
import { ehEmpregado, ehFreelancer, vinculoPj } from '../vinculo'

export type CampoDeValidade = 'cnvValidade' | 'asoValidade' | 'reciclagemValidade'

export interface PapelExigido {
  tipo: string
  rotulo: string
  obrigatorio: boolean
  /** O que a lei diz, mostrado a quem pergunta por que o papel é pedido. */
  porque: string
  /** Onde a ficha guarda a validade dos papéis que vencem. */
  validadeCampo?: CampoDeValidade
  /** De quem foi readmitido: o que se guardou até este dia era do contrato que acabou. */
  depoisDe?: Dia
}

const DE_TODOS: readonly PapelExigido[] = [
  {
    tipo: 'identidade',
    rotulo: 'Documento de identidade',
    obrigatorio: true,
    porque: 'Prova de quem foi contratado: RG, CNH ou carteira de identidade nacional, com foto e CPF.',
  },
]

const DO_EMPREGADO: readonly PapelExigido[] = [
  {
    tipo: 'contrato',
    rotulo: 'Contrato de trabalho assinado',
    obrigatorio: true,
    porque: 'CLT, arts. 443 e 445: sem o papel assinado, o contrato de experiência vale como prazo indeterminado.',
  },
  {
    tipo: 'aso',
    rotulo: 'Exame ocupacional (ASO)',
    obrigatorio: true,
    porque: 'CLT, art. 168, e NR-7: ninguém começa nem continua a trabalhar sem exame em dia.',
    validadeCampo: 'asoValidade',
  },
  {
    tipo: 'residencia',
    rotulo: 'Comprovante de residência',
    obrigatorio: false,
    porque: 'Sustenta o trajeto do vale-transporte e a entrega de avisos.',
  },
]

const DO_VIGILANTE: readonly PapelExigido[] = [
  {
    tipo: 'cnv',
    rotulo: 'Carteira Nacional de Vigilante (CNV)',
    obrigatorio: true,
    porque: 'Lei 14.967/2024: só assume posto de vigilante quem a Polícia Federal habilita.',
    validadeCampo: 'cnvValidade',
  },
  {
    tipo: 'reciclagem',
    rotulo: 'Certificado de formação ou reciclagem',
    obrigatorio: true,
    porque: 'Lei 14.967/2024: o curso vencido afasta o vigilante do posto.',
    validadeCampo: 'reciclagemValidade',
  },
  {
    tipo: 'antecedentes',
    rotulo: 'Certidões de antecedentes criminais',
    obrigatorio: true,
    porque: 'Lei 14.967/2024: o vigilante não pode ter condenação por crime doloso.',
  },
]

const DO_VALE_TRANSPORTE: PapelExigido = {
  tipo: 'vale-transporte',
  rotulo: 'Termo de opção do vale-transporte',
  obrigatorio: true,
  porque:
    'Decreto 95.247/87, art. 7º: a opção é do empregado e tem de ser por escrito. Sem o termo, o desconto de 6% não se sustenta.',
}

const EXAME_DEMISSIONAL = 'aso-demissional'

const DE_QUEM_SAIU: readonly PapelExigido[] = [
  {
    tipo: 'rescisao',
    rotulo: 'Termo de rescisão assinado',
    obrigatorio: true,
    porque: 'CLT, art. 477, § 2º: é o recibo do que foi pago na saída, com cada valor discriminado.',
  },
  {
    tipo: EXAME_DEMISSIONAL,
    rotulo: 'Exame demissional',
    obrigatorio: true,
    porque: 'CLT, art. 168, II, e NR-7: prova a saúde da pessoa no dia em que ela saiu.',
  },
  {
    tipo: 'aviso-previo',
    rotulo: 'Aviso prévio ou pedido de demissão',
    obrigatorio: false,
    porque: 'CLT, art. 487: diz quem quis a saída, e desde quando.',
  },
]

const papeisDaSaida = (ficha: Funcionario) =>
  morreu(ficha) ? DE_QUEM_SAIU.filter(({ tipo }) => tipo !== EXAME_DEMISSIONAL) : DE_QUEM_SAIU

const OUTRO = 'outro'

/** Todas as espécies que se podem anexar, com o nome que se lê. */
export const rotulosDosPapeis: Readonly<Record<string, string>> = {
  ...Object.fromEntries(
    [...DE_TODOS, ...DO_EMPREGADO, ...DO_VIGILANTE, DO_VALE_TRANSPORTE, ...DE_QUEM_SAIU].map(p => [p.tipo, p.rotulo]),
  ),
  [OUTRO]: 'Outro documento',
}

export const rotuloDoPapel = (tipo: string): string =>
  Object.hasOwn(rotulosDosPapeis, tipo) ? rotulosDosPapeis[tipo]! : tipo || rotulosDosPapeis[OUTRO]!

const semValidade = ({ validadeCampo: _, ...papel }: PapelExigido): PapelExigido => papel

const soOsDepoisDe = (dia: Dia, papeis: readonly PapelExigido[]): readonly PapelExigido[] =>
  dia ? papeis.map(papel => ({ ...papel, depoisDe: dia })) : papeis

/** Os papéis que a pasta desta pessoa tem de ter. */
export function papeisExigidos(ficha: Funcionario, hoje?: Dia): PapelExigido[] {
  const empregado = !ehFreelancer(ficha) && ficha.vinculo !== vinculoPj
  const saiu = estaDesligada(ficha, hoje)
  const acabou = fimDoContratoAnterior(ficha)
  const emServico = [
    ...DE_TODOS,
    ...(empregado ? soOsDepoisDe(acabou, DO_EMPREGADO) : []),
    ...(ehVigilante({ funcao: ficha.cargo }) ? DO_VIGILANTE : []),
    ...(ficha.usaVT ? soOsDepoisDe(acabou, [DO_VALE_TRANSPORTE]) : []),
  ]
  if (!saiu) return emServico
  // Os da saída anterior guardam-se nos dias que a seguem, mas antes de a pessoa voltar.
  const daSaida =
    ehEmpregado(ficha) && !nuncaEntrou(ficha)
      ? soOsDepoisDe(acabou && (ficha.admissao ?? ''), papeisDaSaida(ficha))
      : []
  // De quem saiu, o papel antigo continua sendo prova; não há o que renovar.
  return [...emServico.map(semValidade), ...daSaida]
}
