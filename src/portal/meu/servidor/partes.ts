import { parteDosBeneficios } from '../../beneficios/servidor/beneficios'
import { parteDosMeusDados } from '../../dados/servidor/meusDados'
import { parteDosDocumentos } from '../../documentos/servidor/documentos'
import { parteDaEscala } from '../../escala/servidor/escala'
import { parteDasFerias } from '../../ferias/servidor/ferias'
import { parteDoResumo } from '../../inicio/servidor/resumo'
import { parteDosMateriais } from '../../materiais/servidor/materiais'
import { parteDosPedidos } from '../../pedidos/servidor/pedidos'
import { parteDoPonto } from '../../ponto/servidor/ponto'

/** Uma linha por parte do portal, com a função da pasta que a mostra. */
export const PARTES_DO_PORTAL = {
  resumo: parteDoResumo,
  documentos: parteDosDocumentos,
  ponto: parteDoPonto,
  materiais: parteDosMateriais,
  pedidos: parteDosPedidos,
  ferias: parteDasFerias,
  beneficios: parteDosBeneficios,
  meusDados: parteDosMeusDados,
  escala: parteDaEscala,
}
