import { iguais } from '@nuvem/comum/consulta'
import { gatilho } from '@nuvem/servidor/funcoes/funcao'
import type { Funcionario } from '@/cadastro/tipos'
import { palavras } from '@/data/texto/basico'
import { registrosDe } from '../transporte/valeTransporte'

const DA_CASA = ['cep', 'logradouro', 'numero', 'bairro', 'cidade', 'uf'] as const

/** Completar o endereço, ou escrevê-lo de outro modo, não é mudar de casa. */
const mudouDeCasa = (antes: Funcionario, depois: Funcionario): boolean =>
  DA_CASA.some(campo => {
    const [era, ficou] = [antes[campo], depois[campo]].map(texto => palavras(texto).join(''))
    return !!era && era !== ficou
  })

const rotaDe = ({ valeTransporte: vale }: Funcionario) => [registrosDe(vale?.trechos), vale?.rotaCalculadaEm ?? null]

/** Quem mudou de casa precisa de outra rota, venha o endereço da ficha ou de uma planilha. A que muda com ele já é a da nova. */
export default gatilho<Funcionario>({
  colecao: 'funcionarios',
  quando: ({ antes, depois }) =>
    !!antes && !!depois && mudouDeCasa(antes, depois) && iguais(rotaDe(antes), rotaDe(depois)),
  executar: ({ ambiente, id, depois }, { banco }) =>
    banco.transacao(async t => {
      const caminho = `orgs/${ambiente}/funcionarios/${id}`
      const ficha = await t.ler<Funcionario>(caminho)
      const vale = ficha?.valeTransporte
      const temRota = !!vale?.rotaResumo || registrosDe(vale?.trechos).length > 0
      if (!ficha || !temRota || vale?.rotaDesatualizada || !iguais(rotaDe(ficha), rotaDe(depois!))) return
      t.atualizar(caminho, { 'valeTransporte.rotaDesatualizada': true })
    }),
})
