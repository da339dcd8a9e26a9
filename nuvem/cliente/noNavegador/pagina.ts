import { atualizarDocumento, colecaoPorCaminho, documentoPorCaminho, ouvir, somar, unirNaLista } from '../banco'
import { criarNuvem } from '../nuvem'
import type { RetratoDaConsulta } from '../referencias'

/** O que o teste comanda de fora, dentro de uma aba de verdade. */
const nuvem = criarNuvem({ endereco: '' })
const doc = documentoPorCaminho(nuvem.banco, 'orgs/alfa/grupos/abas')
let ultimo: RetratoDaConsulta | undefined

const aba = {
  entrar: (email: string, senha: string) => nuvem.autenticacao.entrar(email, senha).then(() => {}),
  ouvir: () =>
    void ouvir(
      colecaoPorCaminho(nuvem.banco, 'orgs/alfa/grupos'),
      (r: RetratoDaConsulta) => {
        ultimo = r
      },
      // Sem o estado, quando a cópia já era igual ao que o servidor tem, ninguém saberia que ele a confirmou.
      { incluirEstado: true },
    ),
  contar: (marca: string) => atualizarDocumento(doc, { n: somar(1), quem: unirNaLista(marca) }),
  esperaGuardado: () => nuvem.esperaGuardado,
  guardarCopias: () => nuvem.nucleo.guardarCopias(),
  vista: () => ({
    n: ultimo?.docs.find(d => d.id === 'abas')?.data().n,
    pendente: ultimo?.temPendencias,
    daCopia: ultimo?.daCopia,
  }),
}
export type Aba = typeof aba
Object.assign(globalThis, { aba })
