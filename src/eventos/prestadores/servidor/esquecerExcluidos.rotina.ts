import { rotinaPorAmbiente } from '@nuvem/servidor/funcoes/funcao'
import type { Prestador } from '@/cadastro/prestador'
import { caminhoProtegidoDe } from '@/data/arquivos/nomes'
import type { TentativasDoLink } from '../../links/tentativasDoLink'
import type { BloqueioDeCadastro } from '../../tipos'
import { fotosDoPedido } from '../fotosDoPedido'
import { ehFotoDoLink, pastaDoPrestador } from './fotosDoPrestador'

/** A foto chega antes da ficha que a cita, às vezes de um telefone que perdeu o sinal entre as duas. */
const ESPERA_PELA_FICHA_MS = 7 * 86_400_000

/** De quem já não tem ficha, ou não foi aceito, não ficam fotos, dados fiscais nem o uso do link; dos outros, só as fotos que ainda servem. */
export default rotinaPorAmbiente({
  quando: '50 3 * * *',
  async executar({ ambiente }, { banco, arquivos }) {
    const raiz = `orgs/${ambiente}`
    const limite = Date.now() - ESPERA_PELA_FICHA_MS
    const fotos = await arquivos.listar(`${raiz}/prestadores`)
    const citadas = new Set<string>()
    const citar = (endereco: string | null | undefined) => endereco && citadas.add(caminhoProtegidoDe(endereco))
    // As fichas por último: a que nascer a meio não passa por excluída.
    const registros: { colecao: string; id: string }[] = []
    for (const colecao of ['prestadores_links', 'prestadores_fiscal'])
      for await (const pagina of banco.paginas<TentativasDoLink>(`${raiz}/${colecao}`))
        for (const { id, retrato } of pagina) {
          registros.push({ colecao, id })
          citar(retrato)
        }
    const comFicha = new Set<string>()
    for await (const pagina of banco.paginas<Prestador>(`${raiz}/prestadores`))
      for (const { id, fotoUrl, alteracaoPendente } of pagina) {
        comFicha.add(pastaDoPrestador(ambiente, id))
        citar(fotoUrl)
        fotosDoPedido(alteracaoPendente).forEach(citar)
      }

    for (const { id, telefone, fotoTentativaUrl } of await banco.buscar<BloqueioDeCadastro>(
      `${raiz}/cadastro_bloqueios`,
      { filtros: [['decisao', '==', 'recusado']] },
    ))
      if (telefone || fotoTentativaUrl) {
        if (fotoTentativaUrl) await arquivos.apagar(caminhoProtegidoDe(fotoTentativaUrl))
        await banco.atualizar(`${raiz}/cadastro_bloqueios/${id}`, { telefone: '', fotoTentativaUrl: '' })
      }
    for (const { colecao, id } of registros)
      if (!comFicha.has(pastaDoPrestador(ambiente, id))) await banco.apagar(`${raiz}/${colecao}/${id}`)
    for (const { caminho, criadoEm } of fotos) {
      const semFicha = !comFicha.has(caminho.split('/').slice(0, 4).join('/'))
      const sobra = semFicha || ehFotoDoLink(caminho)
      if (sobra && !citadas.has(caminho) && criadoEm.toMillis() < limite) await arquivos.apagar(caminho)
    }
  },
})
