import { codificar, type DadosCrus } from '@nuvem/comum/valores'
import type { Registro } from '@nuvem/servidor/banco'
import type { Ator } from '@/sessao/permissoes/ator'
import { estaAoAlcance } from '@/sessao/permissoes/limites'
import { enviaDocumentos } from '../direitos'
import type { Envelope } from '../tipos'

/** Quem envia documentos, e cuida de uma das empresas deste. */
export const alcancaDocumento = (ator: Ator, { id, ...dados }: Registro<Envelope>): boolean =>
  enviaDocumentos(ator) && estaAoAlcance('assinaturas', ator, { id, dados: codificar(dados) as DadosCrus })
