/*
 * Registers a batch of badges and returns, for each person, the path that the QR code carries.
 * Company, template and signature are checked first, then each person in turn. Badge records
 * gather in one write batch that is sent only after everyone has passed, so one refusal leaves
 * none of them stored. The returned loteId is what the confirmation step later needs to revoke the
 * older badges.
 */
import { randomBytes } from 'node:crypto'
import { novoId } from '@nuvem/comum/caminhos'
import { recusa, recusarSe } from '@nuvem/comum/erros'
import { funcao } from '@nuvem/servidor/funcoes/funcao'
import { z } from 'zod'
import { estaAtivaEm } from '@/cadastro/situacaoDaPessoa'
import type { Empresa, Funcionario } from '@/cadastro/tipos'
import { ehFreelancer } from '@/cadastro/vinculo'
import { ehDiaIso } from '@/data/calendario/dias'
import { agoraEmISO, hoje } from '@/data/calendario/fuso'
import { umId } from '@/data/servidor/umId'
import { comPontoFinal } from '@/data/texto/basico'
import { alcancaEmpresa, estaAoAlcance } from '@/sessao/permissoes/limites'
import { emiteCrachas } from '../direitos'
import { MAXIMO_POR_REGISTRO } from '../emitir/maximoPorRegistro'
import { porQueNaoVale } from '../emitir/separarEmLotes'
import { assinaturaDaEmpresa } from '../guardar/assinaturaDaEmpresa'
import { lerModelos } from '../modelo/normalizarModelo'
import { levaOCampo } from '../modelo/pendenciasDoModelo'
import type { CrachaEmitido, CrachasConfig, ModeloDeCracha } from '../tipos'
import { caminhoDoCracha, DEZ_ANOS, FINALIDADE, LETRAS_DO_TOKEN } from './crachaNaMesa'

/**
 * Copies the values as printed, so later edits to the personnel record don't alter them. The cnv
 * fields exist only for a paraVigilante template and a filled-in value; without cnvValidade,
 * verification can't answer "vencido".
 */
const impressoDe = (
  { nome, cargo = '', cnvNumero, cnvValidade }: Funcionario,
  empresa: Empresa,
  { paraVigilante }: ModeloDeCracha,
): CrachaEmitido['impresso'] => ({
  nome,
  funcao: cargo,
  empresa: empresa.nome,
  ...(paraVigilante && cnvNumero && { cnv: cnvNumero }),
  ...(paraVigilante && cnvValidade && { cnvValidade }),
})

/** Os crachás que vão ser impressos passam a valer, cada um com o endereço que o QR dele leva. */
export default funcao({
  entrada: z.object({
    empresaId: umId,
    modeloId: umId,
    funcionarioIds: z.array(umId).min(1).max(MAXIMO_POR_REGISTRO),
    emissaoISO: z.string().refine(ehDiaIso),
  }),
  quem: emiteCrachas,
  async executar({ empresaId, modeloId, funcionarioIds, emissaoISO }, { banco, links, ator }) {
    const raiz = `orgs/${ator.orgId}`
    const config = await banco.ler<CrachasConfig>(`${raiz}/config/crachas`)
    const modelo = lerModelos(config?.modelos).find(m => m.id === modeloId && m.empresaId === empresaId)
    // A company beyond the user's reach becomes null and gets the same refusal as one that doesn't
    // exist.
    const empresa = alcancaEmpresa(ator, empresaId) ? await banco.ler<Empresa>(`${raiz}/empresas/${empresaId}`) : null
    if (!empresa) throw recusa('Empresa não encontrada.')
    if (!modelo)
      throw recusa(`Este modelo de crachá não está guardado para ${comPontoFinal(empresa.nome)} Salve-o no estúdio.`)
    recusarSe(!levaOCampo(modelo, 'qrVerificacao') && `O modelo "${modelo.nome}" não tem o QR de verificação.`)
    recusarSe(porQueNaoVale(modelo, empresa.nome, !!assinaturaDaEmpresa(config, empresaId)))

    // Ten bytes give 20 hex digits, the exact format the confirmation input accepts.
    const loteId = randomBytes(10).toString('hex')
    const lote = banco.lote()
    const caminhos: Record<string, string> = {}
    // Asking for ana, bia, ana registers two badges, not three.
    const distintas = [...new Set(funcionarioIds)]
    const fichas = await banco.buscar<Funcionario>(`${raiz}/funcionarios`, { filtros: [['$id', 'in', distintas]] })
    const porId = new Map(fichas.map(ficha => [ficha.id, ficha]))
    // The whole batch shares one registradoEm. The strict comparison in substituidosPor relies on
    // it to keep a batch from revoking its own badges.
    const registro = { loteId, empresaId, modeloId, emissaoISO, registradoEm: agoraEmISO(), registradoPor: ator.uid }
    for (const funcionarioId of distintas) {
      const ficha = porId.get(funcionarioId)
      // This compares the company on the record, not the one in force today, so someone about to
      // transfer can already receive the new company's badge.
      if (
        !ficha ||
        ficha.empresaId !== empresaId ||
        !estaAoAlcance('funcionarios', ator, { id: ficha.id, dados: { ...ficha } })
      )
        throw recusa(`Uma das pessoas não é de ${comPontoFinal(empresa.nome)} Atualize a tela e confira a seleção.`)
      recusarSe(!estaAtivaEm(ficha, hoje()) && `${ficha.nome} já saiu da empresa e não recebe crachá.`)
      recusarSe(ehFreelancer(ficha) && `${ficha.nome} trabalha por diária e não recebe crachá.`)
      const crachaId = novoId()
      lote.criar(caminhoDoCracha(ator.orgId, crachaId), {
        ...registro,
        funcionarioId,
        impresso: impressoDe(ficha, empresa, modelo),
      })
      const destino = { ambiente: ator.orgId, finalidade: FINALIDADE, alvo: crachaId }
      const token = await links.criar(destino, DEZ_ANOS, lote, LETRAS_DO_TOKEN)
      caminhos[funcionarioId] = `/cracha/${ator.orgId}/${token}`
    }
    await banco.escrever(lote)
    return { caminhos, loteId }
  },
})
