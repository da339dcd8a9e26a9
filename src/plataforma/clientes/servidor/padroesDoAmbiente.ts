import type { Banco } from '@nuvem/servidor/banco'
import { documentoDoCatalogo } from '@/faturamento/fiscal/catalogo/documentoDoCatalogo'
import { lerServicosFiscais } from '@/faturamento/fiscal/lerServicosFiscais'

interface DocumentoPadrao {
  /** Como a equipe da plataforma o conhece. */
  nome: string
  /** Dentro do ambiente. */
  caminho: string
  montar: () => object
}

const PADROES: readonly DocumentoPadrao[] = [
  {
    nome: 'catálogo de serviços',
    caminho: 'config/servicos_fiscais',
    montar: () => documentoDoCatalogo(lerServicosFiscais(null)),
  },
]

/** Guarda as configurações padrão que faltam no ambiente; o que o cliente já ajustou fica. Responde o que criou. */
export async function guardarPadroes(banco: Banco, orgId: string): Promise<string[]> {
  const criados: string[] = []
  for (const { nome, caminho, montar } of PADROES) {
    const criou = await banco.transacao(async t => {
      const inteiro = `orgs/${orgId}/${caminho}`
      if (await t.ler(inteiro)) return false
      t.criar(inteiro, montar())
      return true
    })
    if (criou) criados.push(nome)
  }
  return criados
}
