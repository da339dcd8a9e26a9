import { agruparPor } from '@/data/empresa/agruparPor'
import { podiaPagarSeTarde } from '@/folha/pagamentos/devidoNoDia'
import type { Devido } from '@/folha/pagamentos/lerDevidos'
import { documentoDoMemo, letrasDaPessoa, partesDoNome, partesDoTexto, semDocumentos } from '../linhas/memo'
import type { FuncionarioDaLinha } from '../linhas/tipos'
import type { LinhaPorExplicar } from './baixasDaLinha'

type Saida = Pick<LinhaPorExplicar, 'data' | 'valorCentavos' | 'memo'>

const chave = (centavos: number, primeiroNome = '') => `${centavos}:${primeiroNome}`

const porValorENome = (lidos: readonly { devido: Devido; nome: readonly string[] }[]) =>
  agruparPor(lidos, ({ devido, nome }) => chave(devido.centavos, nome[0]))

/** "Maria", a que só depois se juntou o sobrenome, seria qualquer Maria. */
const outrosQueADizem = ({ outrosNomes = [] }: Devido): string[] =>
  outrosNomes.filter(nome => partesDoNome(nome).length > 1)

/**
 * Nem todo banco escreve o CPF de quem recebe, e muitos cortam o nome. Quem responde por uma saída é quem tinha este valor a receber
 * nestes dias, e está no texto; de vários, aquele de quem o texto diz mais.
 */
export function procuradorDeQuemRecebeu(devidos: readonly Devido[] = []) {
  const daFolha = devidos.flatMap(devido => (devido.funcionarioId ? { devido, nome: partesDoNome(devido.nome) } : []))
  const porNome = porValorENome(daFolha)
  const porOutroNome = porValorENome(
    daFolha.flatMap(({ devido }) => outrosQueADizem(devido).map(nome => ({ devido, nome: partesDoNome(nome) }))),
  )
  const nomesDe = new Map(
    daFolha.flatMap(({ devido }) => {
      const outros = outrosQueADizem(devido)
      return outros.length ? [[devido.funcionarioId!, [devido.nome, ...outros]] as const] : []
    }),
  )
  const comOsNomes = (pessoa: FuncionarioDaLinha): FuncionarioDaLinha => {
    const nomes = nomesDe.get(pessoa.id)
    return nomes ? { ...pessoa, nomes } : pessoa
  }

  function osQueOTextoDiz({ data, valorCentavos }: Saida, texto: readonly string[], nomes: typeof porNome) {
    let melhor = { letras: 0, pessoas: new Map<string, FuncionarioDaLinha>() }
    for (const parte of new Set(texto))
      for (const { devido, nome } of nomes.get(chave(-valorCentavos, parte)) ?? []) {
        const letras = letrasDaPessoa(nome, texto)
        if (!letras || letras < melhor.letras || !podiaPagarSeTarde(devido, data)) continue
        if (letras > melhor.letras) melhor = { letras, pessoas: new Map() }
        melhor.pessoas.set(devido.funcionarioId!, comOsNomes({ id: devido.funcionarioId!, nome: devido.nome }))
      }
    return melhor
  }

  function peloNome(saida: Saida): FuncionarioDaLinha | null {
    if (saida.valorCentavos >= 0 || !porNome.size) return null
    const texto = partesDoTexto(semDocumentos(saida.memo))
    const peloDaFolha = osQueOTextoDiz(saida, texto, porNome)
    const porOutro = osQueOTextoDiz(saida, texto, porOutroNome)
    // O nome que um colega deixou não tira a linha a quem o tem na folha: pode ser de um ou do outro.
    const podeSerDeOutro = porOutro.letras >= peloDaFolha.letras
    const pessoas = new Map([...peloDaFolha.pessoas, ...(podeSerDeOutro ? porOutro.pessoas : [])])
    const [uma, ...ou] = pessoas.values()
    return uma ? { ...uma, ...(ou.length && { ou }) } : null
  }

  /** O documento inteiro de quem não trabalha na casa diz que não foi ninguém dela. */
  function quemRecebeu(linha: Saida & Pick<LinhaPorExplicar, 'funcionario'>): FuncionarioDaLinha | null {
    if (linha.funcionario) return comOsNomes(linha.funcionario)
    return porNome.size && !documentoDoMemo(linha.memo) ? peloNome(linha) : null
  }

  return { quemRecebeu, peloNome }
}
