import { gatilho } from '@nuvem/servidor/funcoes/funcao'
import type { Prestador } from '@/cadastro/prestador'
import { primeiroNome } from '@/data/texto/basico'
import { mandarCartaDoModelo } from '../../ajustes/servidor/mandarCartaDoModelo'

/** Quem se cadastrou pelo link sabe que já pode ser escalado: na hora, ou quando a coordenação aceita o caso. */
export default gatilho<Prestador>({
  colecao: 'prestadores',
  quando: ({ antes, depois }) => !antes && depois?.origemCadastro === 'link' && !!depois.email?.trim(),
  executar: ({ ambiente, id, depois, autor }, meios) =>
    mandarCartaDoModelo(
      meios,
      'cadastroPrestador',
      { nome: primeiroNome(depois!.nome) },
      {
        ambiente,
        aviso: 'eventos.cadastro',
        chave: `cadastro_prestador:${id}`,
        causadaPor: autor?.uid,
        origem: { colecao: 'prestadores', id },
        para: depois!.email!,
      },
    ),
})
