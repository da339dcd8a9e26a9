import { novoId } from '@nuvem/comum/caminhos'
import { emLista, normalizarTexto } from '@/data/texto/basico'
import { formatarCentavos } from '@/data/texto/dinheiro'
import { type EscalaParaAProposta, lerDoComparador, SO_NA_COMPARACAO } from '../comparar/levarParaAProposta'
import { turnoPorExtenso } from '../precos/horas'
import { convencaoDaProposta } from './convencaoDaProposta'
import { regimeAoGravar } from './empresaDaProposta'
import { type PropostaComPreco, precificarProposta, type RegrasDoPreco } from './precoDaProposta'
import type { FormularioDaProposta } from './salvarProposta'

interface Fontes extends Pick<Parameters<typeof regimeAoGravar>[1], 'empresas'> {
  /** Com a biblioteca inteira: a convenção que já acabou também fez o preço da comparação. */
  regras: RegrasDoPreco
  /** O contador é que diz o regime: uma proposta que trouxesse outro seria recusada ao salvar. */
  regimeTravado: boolean
}

/** Os dois totais e o que os separa; nada quando a proposta cobra o que a comparação disse. */
function avisoDaDiferenca(
  { precoMensalCentavos, soNaComparacao = [], regime, convencaoId }: EscalaParaAProposta,
  daEscala: PropostaComPreco,
  aSo: boolean,
  regras: RegrasDoPreco,
): string[] {
  const total = (mudanca: Partial<PropostaComPreco> = {}) => {
    const { resultado } = precificarProposta({ ...daEscala, ...mudanca }, regras)
    return resultado.completo ? resultado.totalMensalCentavos : null
  }
  const aqui = total()
  // Um centavo é arredondamento.
  if (!precoMensalCentavos || aqui === null || Math.abs(aqui - precoMensalCentavos) <= 1) return []
  const motivos = [
    ...soNaComparacao.map(motivo => SO_NA_COMPARACAO[motivo]),
    total({ convencao: { id: convencaoId } }) !== aqui && 'outros salários',
    total({ regime, modoTributo: regime && 'calculado' }) !== aqui && 'outros tributos',
  ].filter(motivo => motivo !== false)
  const totais = `A comparação deu ${formatarCentavos(precoMensalCentavos)} por mês, e ${aSo ? 'esta proposta dá' : 'aqui estes postos dão'} ${formatarCentavos(aqui)}`
  if (!motivos.length) return [`${totais}.`]
  const verbo = motivos.length === 1 && motivos[0]!.startsWith('o ') ? 'conta' : 'contam'
  return [`${totais}: lá ${verbo} ${emLista(motivos)}.`]
}

/** O que o comparador manda por cima da proposta que se edita, e o que avisar; nulo quando não manda posto nenhum. */
export function levarDoComparador(
  recebido: string,
  atual: FormularioDaProposta,
  { regras, empresas, regimeTravado }: Fontes,
) {
  const escala = lerDoComparador(recebido, { empresas, convencoes: regras.convencoes })
  if (!escala) return null
  const { empresaId, regime, inicioVigencia, prazoContratoMeses, soNaComparacao } = escala
  const pessoas = escala.itens.reduce((soma, { quantidade }) => soma + quantidade, 0)
  const funcao = escala.itens[0]!.cargo
  const ehAMesma = ({ cargo }: { cargo: string }) => normalizarTexto(cargo) === normalizarTexto(funcao)
  const deAntes = atual.itens.filter(({ cargo }) => cargo?.trim())
  const itens = escala.itens.map(item => ({
    ...item,
    id: novoId(),
    turno: turnoPorExtenso(item.horaInicio, item.horaFim),
  }))
  const convencao = regras.convencoes.find(({ id }) => id === escala.convencaoId)
  // As outras funções continuam a seguir a que a proposta já tinha.
  const troca = convencao && !(atual.convencao?.id && deAntes.some(item => !ehAMesma(item)))
  const mudanca: Partial<FormularioDaProposta> = {
    itens: [...deAntes, ...itens],
    ...(empresaId && { empresaId }),
    ...(regime && { modoTributo: 'calculado', ...(!regimeTravado && { regime }) }),
    ...(inicioVigencia && { inicioVigencia }),
    ...(prazoContratoMeses && { prazoContratoMeses }),
    ...(troca && { convencao: convencaoDaProposta(convencao) }),
  }
  const regimeDaProposta = regimeAoGravar({ ...atual, ...mudanca }, { empresas, regimeTravado })
  const daEscala = { ...atual, ...mudanca, regime: regimeDaProposta, itens, estrutura: [], descontoPct: 0 }
  const aSo = !deAntes.length && !atual.estrutura.length && !atual.descontoPct
  const contouHoras = !soNaComparacao || soNaComparacao.some(motivo => motivo === 'feriado' || motivo === 'intervalo')
  const avisos = [
    `Veio do "Comparar escalas": ${escala.escala} com ${pessoas} pessoas repartidas nos turnos. Confira o cliente e o restante.`,
    contouHoras &&
      'O feriado trabalhado e o intervalo pago que a comparação contou não vêm para a proposta (ela ainda não tem esses campos): inclua como horas extras previstas no posto, se o contrato pedir.',
    ...avisoDaDiferenca(escala, daEscala, aSo, regras),
    deAntes.some(ehAMesma) && `A proposta já tinha ${funcao}: apague a linha antiga se esta a substitui.`,
  ]
  return { mudanca, avisos: avisos.filter(aviso => aviso !== false) }
}
