/*
 * Builds one batch of badges for each company the acervo returns, then hands medirCrescimento a
 * function that renders them all as one print document. Employees are grouped by company
 * beforehand, so each batch takes its people with a single lookup.
 */
import { DIA_DAS_MEDIDAS, medirCrescimento } from '@ferramentas/medidas/empresaGrande'
import type { Medir } from '@ferramentas/medidas/medida'
import type { Empresa, Funcionario } from '@/cadastro/tipos'
import { agruparPor } from '@/data/empresa/agruparPor'
import { documentoDeImpressao } from './desenho/documentoDeImpressao'
import { qrEmSvg } from './desenho/htmlDoCartao'
import { modeloDoPronto, modelosProntos } from './prontos/modelosProntos'

const LOGO = `data:image/png;base64,${'A'.repeat(60_000)}`

export const medir: Medir = () =>
  medirCrescimento('a folha de impressão dos crachás de todos', acervo => {
    const daEmpresa = agruparPor(acervo<Funcionario>('funcionarios'), ({ empresaId }) => empresaId)
    const escolha = { cor: '', nome: '', paraVigilante: false }
    const lotes = acervo<Empresa>('empresas').map(empresa => ({
      modelo: modeloDoPronto(modelosProntos.find(({ id }) => id === 'frente-e-verso')!, {
        ...escolha,
        empresaId: empresa.id,
      }),
      empresa: { ...empresa, logoDataUrl: LOGO },
      assinaturaDataUrl: LOGO,
      quemAutentica: { nome: 'Helena Duarte', cargo: 'Administradora' },
      pessoas: (daEmpresa.get(empresa.id) ?? []).map(funcionario => {
        // padEnd brings an id shorter than 43 characters up to that length, so short ids of
        // different sizes still give QR links of equal length.
        const linkVerificacao = `https://sistema.example/cracha/demonstracao/${funcionario.id.padEnd(43, '0')}`
        return { funcionario, fotoUrl: null, linkVerificacao, qrSvg: qrEmSvg(linkVerificacao) }
      }),
    }))
    // Batches and QR codes are built before this point; the returned function only renders the
    // document.
    return () => documentoDeImpressao({ lotes, layout: null, emissaoISO: DIA_DAS_MEDIDAS })
  })
