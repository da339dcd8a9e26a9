import { recontarEspaco } from '@nuvem/servidor/arquivos/espaco'
import { rotina } from '@nuvem/servidor/funcoes/funcao'

export default rotina({
  quando: '30 3 * * *',
  async executar({ banco, registro }) {
    // Quem envia fotos a noite toda pode não deixar contar: a conta de sempre continua, e os outros não esperam.
    for await (const ambientes of banco.paginas('orgs'))
      for (const { id } of ambientes)
        await recontarEspaco(banco, id).catch((erro: Error) =>
          registro.info({ ambiente: id, erro: erro.message }, 'o espaço não foi recontado'),
        )
  },
})
