import { iguais } from '@nuvem/comum/consulta'
import { gatilho } from '@nuvem/servidor/funcoes/funcao'
import type { Funcionario } from '@/cadastro/tipos'
import { palavras } from '@/data/texto/basico'
import { registrosDe } from '../transporte/valeTransporte'

const DA_CASA = ['cep', 'logradouro', 'numero', 'bairro', 'cidade', 'uf'] as const

const junto = (texto: string | undefined): string => palavras(texto).join('')

/** Uma planilha abrevia a rua e a cidade de toda a gente: com o mesmo CEP e o mesmo número, basta que o fim da rua seja o mesmo. */
const mesmaPorta = (antes: Funcionario, depois: Funcionario): boolean =>
  (['cep', 'numero'] as const).every(campo => !!junto(antes[campo]) && junto(antes[campo]) === junto(depois[campo])) &&
  palavras(depois.logradouro).includes(palavras(antes.logradouro).at(-1) ?? '')

/** Completar o endereço, ou escrevê-lo de outro modo, não é mudar de casa. */
const mudouDeCasa = (antes: Funcionario, depois: Funcionario): boolean =>
  !mesmaPorta(antes, depois) &&
  DA_CASA.some(campo => !!junto(antes[campo]) && junto(antes[campo]) !== junto(depois[campo]))

const rotaDe = ({ valeTransporte: vale }: Funcionario) => [registrosDe(vale?.trechos), vale?.rotaCalculadaEm ?? null]

/** Quem mudou de casa precisa de outra rota, venha o endereço da ficha ou de uma planilha. A que muda com ele já é a da nova. */
export default gatilho<Funcionario>({
  colecao: 'funcionarios',
  quando: ({ antes, depois }) =>
    !!antes && !!depois && mudouDeCasa(antes, depois) && iguais(rotaDe(antes), rotaDe(depois)),
  executar: ({ ambiente, id, depois }, { banco }) =>
    banco.transacao(async t => {
      const caminho = `orgs/${ambiente}/funcionarios/${id}` as const
      const ficha = await t.ler(caminho)
      const vale = ficha?.valeTransporte
      const temRota = !!vale?.rotaResumo || registrosDe(vale?.trechos).length > 0
      if (!ficha || !temRota || vale?.rotaDesatualizada || !iguais(rotaDe(ficha), rotaDe(depois!))) return
      t.atualizar(caminho, { 'valeTransporte.rotaDesatualizada': true })
    }),
})
