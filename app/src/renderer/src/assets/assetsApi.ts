import type { AssetReadUrl, AssetRecord } from '@morvela/contract/assets';
import type { ApiEnvelope } from '@morvela/contract/envelope';
import { baseApi, path } from '../requests/baseApi.ts';
import { uploadViaPresign } from './uploadViaPresign.ts';

/** A file of the firm after its upload. Forms keep its `key` as the reference to it. */
export type UploadedAsset = { id: string; key: string; name?: string; mimeType?: string };

export const normaliseAsset = (asset: AssetRecord): UploadedAsset => {
  const key = asset.key ?? asset.s3Key ?? asset.assetKey ?? asset.id ?? '';
  return { id: asset.id ?? key, key, name: asset.fileName ?? asset.name, mimeType: asset.mimeType };
};

const toReadUrl = ({ data }: ApiEnvelope<AssetReadUrl>) =>
  typeof data === 'string' ? data : (data?.url ?? data?.readUrl ?? data?.signedUrl ?? '');

const assetsApi = baseApi.injectEndpoints({
  endpoints: build => ({
    uploadAsset: build.mutation<UploadedAsset, { file: File; taskId?: string }>({
      queryFn: async ({ file, taskId }, _api, _options, request) => {
        const answer = await uploadViaPresign(file, 'asset', { request, taskId });
        if (answer.error) return { error: answer.error };
        const { data: asset } = answer.data as Partial<ApiEnvelope<AssetRecord>>;
        if (!asset) throw new Error('The upload was answered without a file record');
        return { data: normaliseAsset(asset) };
      },
      invalidatesTags: (_asset, _error, { taskId }) =>
        taskId
          ? [taskId, `ATTACHMENTS_${taskId}`, `HISTORY_${taskId}`].map(id => ({ type: 'Task' as const, id }))
          : [],
    }),
    getAssetReadUrl: build.query<string, string>({
      query: id => path`/assets/${id}/read-url`,
      transformResponse: toReadUrl,
      // The address itself lapses soon.
      keepUnusedDataFor: 30,
    }),
  }),
});

export const { useUploadAssetMutation, useLazyGetAssetReadUrlQuery } = assetsApi;
