/*
 * Measures how the work of issuing one document per person grows with the size of the records. The
 * returned function goes the whole way: prepare the records, list the candidates, work out each
 * one's values, build the documents and put them on paper. Reading the collections and choosing
 * the template stay outside it, so that setup is not repeated when it runs.
 */
import { medirCrescimento } from '@ferramentas/medidas/empresaGrande'
import type { Medir } from '@ferramentas/medidas/medida'
import type { Cliente, Empresa, Funcionario } from '@/cadastro/tipos'
import type { Lotacao, Posto } from '@/escalas/tipos'
import type { Contrato } from '@/faturamento/tipos'
import { valoresDoAlvo } from './campos/valoresDoAlvo'
import { prepararCadastros } from './emitir/cadastrosDaEmissao'
import { candidatosDoAlvo } from './emitir/candidatosDoAlvo'
import { documentoDoPedido } from './emitir/documentoEmitido'
import { papelDosEmitidos } from './emitir/emitirDocumentos'
import { modeloProntoComoModelo } from './prontos/modelosProntosDeDocumento'

/** Um logo comum, de 60 kB: escrito em cada papel, o texto não caberia no navegador. */
const LOGO = `data:image/png;base64,${'A'.repeat(80_000)}`
/**
 * The date is fixed, so the texts do not vary with the day the measurement runs.
 */
const DAQUI = { emissor: 'DP', hojeISO: '2026-11-30', empresaId: null, respostas: {} }

export const medir: Medir = () =>
  medirCrescimento('um documento para cada pessoa, dos cadastros ao papel', acervo => {
    const registros = {
      empresas: acervo<Empresa>('empresas'),
      colaboradores: acervo<Funcionario>('funcionarios'),
      escalas: acervo<Lotacao>('escalas'),
      postos: acervo<Posto>('postos'),
      clientes: acervo<Cliente>('clientes'),
      contratos: acervo<Contrato>('contratos'),
    }
    // The "!" depends on this id being among the ready-made templates; for an unknown id the
    // result is null.
    const modelo = modeloProntoComoModelo('termo-de-confidencialidade')!
    return () => {
      const cadastros = prepararCadastros(registros, DAQUI.hojeISO)
      const emitidos = candidatosDoAlvo(modelo.alvo, cadastros).map((alvo, i) => {
        const { valores, empresaId } = valoresDoAlvo(modelo, alvo.id, cadastros, DAQUI)
        const pedido = { modeloId: 'm', modeloVersao: 1, empresaId, alvo, valores, motivo: null }
        const emitidoPor = { uid: 'dp', nome: 'DP' }
        const emissao = { numero: i + 1, emitidoEmISO: '2026-11-30T12:00:00Z', emitidoPor, empresa: null }
        return { id: alvo.id, ...documentoDoPedido(modelo, pedido, emissao) }
      })
      // The same name, colour and logo are returned for whichever company is asked about.
      return papelDosEmitidos(emitidos, () => ({ empresa: 'Alfa', cor: '#123456', logoDataUrl: LOGO }))
    }
  })
