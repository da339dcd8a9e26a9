import { agruparPor } from '@/data/empresa/agruparPor'
import { type Devido, quandoSeDevia } from '@/folha/pagamentos/lerDevidos'
import { documentoDoMemo, letrasDaPessoa, partesDoNome, partesDoTexto, semDocumentos } from '../linhas/memo'
import type { FuncionarioDaLinha } from '../linhas/tipos'
import type { LinhaPorExplicar } from './baixasDaLinha'

type Saida = Pick<LinhaPorExplicar, 'data' | 'valorCentavos' | 'memo'>

const chave = (centavos: number, primeiroNome = '') => `${centavos}:${primeiroNome}`

/**
 * Nem todo banco escreve o CPF de quem recebe, e muitos cortam o nome. Quem responde por uma saída é quem tinha este valor a receber
 * nestes dias, e está no texto; de vários, aquele de quem o texto diz mais.
 */
export function procuradorDeQuemRecebeu(devidos: readonly Devido[] = []) {
  const porNome = agruparPor(
    devidos.filter(({ funcionarioId }) => funcionarioId),
    ({ centavos, nome }) => chave(centavos, partesDoNome(nome)[0]),
  )

  function peloNome({ data, valorCentavos, memo }: Saida): FuncionarioDaLinha | null {
    if (valorCentavos >= 0 || !porNome.size) return null
    const texto = semDocumentos(memo)
    let melhor = { letras: 0, devido: null as Devido | null }
    for (const parte of new Set(partesDoTexto(texto)))
      for (const devido of porNome.get(chave(-valorCentavos, parte)) ?? []) {
        const { de, ate } = quandoSeDevia(devido.oQue, { de: data, ate: data })
        const letras = devido.em >= de && devido.em <= ate ? letrasDaPessoa(devido.nome, texto) : 0
        if (letras > melhor.letras) melhor = { letras, devido }
      }
    return melhor.devido && { id: melhor.devido.funcionarioId!, nome: melhor.devido.nome }
  }

  /** O documento inteiro de quem não trabalha na casa diz que não foi ninguém dela. */
  const quemRecebeu = (linha: Saida & Pick<LinhaPorExplicar, 'funcionario'>): FuncionarioDaLinha | null =>
    linha.funcionario ?? (documentoDoMemo(linha.memo) ? null : peloNome(linha))

  return { quemRecebeu, peloNome }
}
